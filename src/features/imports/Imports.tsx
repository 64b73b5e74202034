/** Bringing a spreadsheet into the books. Nothing is written before the user has seen what it would do. */
import { type ImportKind, isImportKind } from '@/core/imports/kinds'
import { Screen } from '@/ui/page/Screen'
import { ImportPreview } from './ImportPreview'
import { ImportStart } from './ImportStart'
import { useImport } from './useImport'

const FIRST: ImportKind = 'products'

type ImportsProps = {
  /** Stands in the address, and may be anything. */
  kind: string | undefined
  /** The files belong to a move from an older system, and can be taken back with it. */
  isMove?: boolean
}

export function Imports({ kind, isMove }: ImportsProps) {
  const state = useImport(isImportKind(kind) ? kind : FIRST, isMove)
  const { file } = state
  return <Screen>{file ? <ImportPreview state={state} file={file} /> : <ImportStart state={state} />}</Screen>
}
