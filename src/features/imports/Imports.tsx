/** Bringing a spreadsheet into the books. Nothing is written before the user has seen what it would do. */
import { type ImportKind, isImportKind } from '@/core/imports/kinds'
import { Screen } from '@/ui/page/Screen'
import { ImportPreview } from './ImportPreview'
import { ImportStart } from './ImportStart'
import { useImport } from './useImport'

const FIRST: ImportKind = 'products'

/** `kind` stands in the address, and may be anything. */
export function Imports({ kind }: { kind: string | undefined }) {
  const state = useImport(isImportKind(kind) ? kind : FIRST)
  const { file } = state
  return <Screen>{file ? <ImportPreview state={state} file={file} /> : <ImportStart state={state} />}</Screen>
}
