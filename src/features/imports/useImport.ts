/** The road of one file into the books: chosen, read, matched, planned, and written. */
import { useRef, useState } from 'react'

import { applyInvoiceImport, type InvoiceImportResult } from '@/books/imports/importInvoices'
import { importParties } from '@/books/imports/importParties'
import { importProducts, type ProductImportCounts } from '@/books/imports/importProducts'
import { finishMoveImport, moveImportOptions } from '@/books/imports/migration/moveImport'
import {
  autoMapping,
  type ColumnMapping,
  type ImportKind,
  isNamedFor,
  likelierKind,
  likeliestSheet,
  listsIn,
  mappingReady,
} from '@/core/imports/kinds'
import type { PartyImportOptions } from '@/core/imports/partyWrites'
import type { ImportCounts, ImportProgress, Stoppable } from '@/core/imports/plannedRows'
import { newImportMark } from '@/core/records/marks'
import { type DeviceFile, discardFile, pickFile } from '@/platform/device/files'
import { alertRefusal, refusalText } from '@/ui/notices/refusals'
import { isWorkbookName, type Sheet } from './file/parseWorkbook'
import { readSheets } from './file/readSheets'
import { FIRST_CHOICES, type PlanChoices, type PlannedFile, planFile, sizeOf } from './plannedFile'
import { useRunProgress } from './useRunProgress'
import { kindObject } from './words'

/** Phones call a file of commas by many names. */
const SPREADSHEETS = [
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  'application/vnd.ms-excel',
  'application/vnd.ms-excel.sheet.macroEnabled.12',
  'application/vnd.oasis.opendocument.spreadsheet',
  'text/csv',
  'text/comma-separated-values',
  'text/tab-separated-values',
  'text/plain',
  'application/octet-stream',
]

const UNREADABLE =
  'تعذّرت قراءة هذا الملف. افتحه في برنامج الجداول واحفظه من جديد بصيغة xlsx أو csv، ثم اختره مرة أخرى.'
const EMPTY = 'هذا الملف فارغ. اختر ملفًا فيه سطر عناوين وتحته البيانات.'
const NO_REFERENCE =
  'لا يوجد في الملف عمود لرقم الفاتورة. يجب أن يكون فيه عمود بعنوان «رقم الفاتورة» أو «reference».'
const NO_NAME = 'لا يوجد في الملف عمود للاسم. يجب أن يكون فيه عمود بعنوان «الاسم» أو «name».'

/**
 * Stands for "no sheet chosen" and is recognised by identity, so use this very object: another
 * empty sheet would be taken for a real one.
 */
const NO_SHEET: Sheet = { name: '', rows: [] }

export type ChosenFile = {
  readonly name: string
  readonly kind: ImportKind
  /** With what stands above their headings, which other kinds may find elsewhere. */
  readonly whole: readonly Sheet[]
  /**
   * What listsIn makes of `whole` for this kind. showSheet pairs the two by position, so both must
   * keep the same order.
   */
  readonly sheets: readonly Sheet[]
  /** The sheet that is imported. Until the user has chosen, it may be none of them. */
  readonly sheet: Sheet
  /**
   * Belongs to this sheet and kind; showSheet works it out anew when either changes.
   */
  readonly mapping: ColumnMapping
  /** What it holds, if that seems to be something else. */
  readonly likelier?: ImportKind
}

export type ImportOutcome = {
  readonly kind: ImportKind
  readonly added: number
  /** Those that a list of products has brought along. */
  readonly categories?: number
  /** Its list has turned wholesale prices on. */
  readonly wholesalePrices?: true
  readonly updated?: number
  readonly skipped?: number
  readonly failed?: InvoiceImportResult['failed']
  /** Whose balances they were. */
  readonly party: PlanChoices['party']
  /**
   * If true, the counts are those of an import that the user asked to stop.
   */
  readonly wasStopped: boolean
}

/** `isMove`: the files belong to a move from an older system. */
export function useImport(firstKind: ImportKind, isMove = false) {
  const [kind, setKind] = useState(firstKind)
  const [file, setFile] = useState<ChosenFile>()
  const [choices, setChoices] = useState(FIRST_CHOICES)
  const [plan, setPlan] = useState<PlannedFile>()
  const [error, setError] = useState<string>()
  const [result, setResult] = useState<ImportOutcome>()
  const [adjustStock, setAdjustStock] = useState(false)
  const [isReading, setReading] = useState(false)
  // The token of the newest planning, compared by identity. It is a ref so that a planning still
  // under way sees the present value and not that of its own render.
  const latest = useRef<object>(undefined)
  const { progress, run, shouldStop, stop } = useRunProgress()

  /** Only the latest plan counts: choices may change while a long sheet is being planned. */
  async function show(next: ChosenFile, chosen: PlanChoices): Promise<void> {
    const asked = {}
    latest.current = asked
    setFile(next)
    setChoices(chosen)
    setReading(true)
    try {
      const planned = await planFile(next.kind, next.sheet, next.mapping, chosen, isMove)
      // An overtaken planning leaves without touching anything, not even `isReading`, which the
      // newer call or forget() sets back. If two choices change quickly and the first plan ends
      // last, it is dropped here.
      if (latest.current !== asked) return
      const { recognised } = planned.plan
      // A plan whose columns weren't recognised is not kept, so apply() finds nothing to write and
      // the user sees what is missing.
      setPlan(recognised ? planned : undefined)
      setError(recognised ? undefined : missingIn(next))
    } catch (failure) {
      if (latest.current !== asked) return
      setPlan(undefined)
      setError(refusalText(failure, UNREADABLE))
    }
    setReading(false)
  }

  // Starts a sheet afresh, with its own mapping and mostly first choices. NO_SHEET takes the same
  // way, with an empty header and no rows.
  function showSheet(of: Omit<ChosenFile, 'sheet' | 'mapping' | 'likelier'>, sheet: Sheet): Promise<void> {
    const [header = [], ...rows] = sheet.rows
    const mapping = autoMapping(of.kind, header, rows)
    // The sheet's own name tells whose balances it holds; if it names neither party, the party
    // chosen so far stays.
    const party = PARTIES.find((each) => isNamedFor(LIST_OF[each], sheet.name)) ?? choices.party
    // Looks for the chosen sheet's counterpart in `whole`, at the same position, so that
    // likelierKind also sees what stands above the headings. With no sheet chosen, the whole file
    // is asked.
    const asked = of.whole.filter((_, at) => sheet === NO_SHEET || of.sheets[at] === sheet)
    const likelier = likelierKind(of.kind, asked)
    // What was said of people and their balances was said of one sheet, and so was what its quantities are.
    const chosen = { ...FIRST_CHOICES, onExisting: choices.onExisting, party }
    return show({ ...of, sheet, mapping, likelier }, chosen)
  }

  // Starts from `whole` and not from the sheets of the former kind, so changing the kind back and
  // forth loses nothing. The old plan goes first, since it was made for another kind.
  function readAs(as: ImportKind, { name, whole }: Pick<ChosenFile, 'name' | 'whole'>): Promise<void> {
    const sheets = listsIn(as, whole)
    setKind(as)
    setPlan(undefined)
    return showSheet({ name, kind: as, whole, sheets }, likeliestSheet(as, sheets) ?? NO_SHEET)
  }

  // Clearing the token also drops a planning still under way, which would otherwise bring its plan
  // back after the file is gone.
  function forget(): void {
    latest.current = undefined
    setFile(undefined)
    setPlan(undefined)
    setError(undefined)
    setReading(false)
  }

  async function choose(): Promise<void> {
    setError(undefined)
    setResult(undefined)
    const picked = await pickFile(SPREADSHEETS)
    // Whoever closes the picker keeps the file and plan already shown; only the old error and
    // result are gone.
    if (!picked) return
    setReading(true)
    const whole = await sheetsOf(picked)
    // Holds both for a file that couldn't be read, where `whole` is undefined, and for one whose
    // sheets have no rows. The message below tells them apart.
    if (!whole?.some(({ rows }) => rows.length > 0)) {
      forget()
      // Must come after forget(), which clears the error.
      setError(whole ? EMPTY : UNREADABLE)
      return
    }
    await readAs(kind, { name: picked.name, whole })
  }

  async function apply(): Promise<void> {
    if (!plan || !file) return
    // The progress is given the lines that will be written: 10 lines with 2 skipped make 8.
    await run(sizeOf(plan), async (onProgress) => {
      try {
        const counts = await write(plan, file.name, { adjustStock, shouldStop, onProgress, isMove })
        // Reached only when the writing succeeded. After a failure the file and plan stay, so the
        // user can try again. `kind` and `choices` below are still those of the render in which
        // apply() was called.
        forget()
        setResult({ kind, party: choices.party, ...counts, wasStopped: shouldStop() })
      } catch (failure) {
        alertRefusal(failure, 'تعذّر الاستيراد')
      }
    })
  }

  return {
    kind,
    setKind: (next: ImportKind) => {
      // A file that is being read is taken for what it was chosen as.
      if (isReading) return
      // Only notes the kind for the next file. A file already chosen is read again by changeKind.
      setKind(next)
      setError(undefined)
      setResult(undefined)
    },
    file,
    plan,
    choices,
    error,
    result,
    isReading,
    progress,
    adjustStock,
    setAdjustStock,
    choose,
    apply,
    stop,
    forget,
    forgetResult: () => setResult(undefined),
    // Plans the same sheet again with its mapping kept, whereas changeSheet also sets most choices
    // back.
    change: (changed: Partial<PlanChoices>) => file && show(file, { ...choices, ...changed }),
    changeMapping: (mapping: ColumnMapping) => {
      if (!file) return
      // Whoever says which column holds the names knows what the list is.
      const likelier = mappingReady(file.kind, mapping) ? undefined : file.likelier
      return show({ ...file, mapping, likelier }, choices)
    },
    changeSheet: (sheet: Sheet) => file && showSheet(file, sheet),
    changeKind: (next: ImportKind) => file && readAs(next, file),
  }
}

export type ImportState = ReturnType<typeof useImport>

function missingIn({ kind, sheet }: ChosenFile): string {
  if (sheet === NO_SHEET)
    return `لا توجد في الملف ورقة ${kindObject(kind)}. اختر الورقة التي تريد استيرادها، أو ملفًا آخر.`
  return kind === 'invoices' ? NO_REFERENCE : NO_NAME
}

/** Nothing for a file that can't be read. */
async function sheetsOf(picked: DeviceFile): Promise<readonly Sheet[] | undefined> {
  try {
    // The await matters: without it a failed reading would pass by the catch, and the file would
    // be discarded while still being read.
    return await readSheets(picked)
  } catch {
    return undefined
  } finally {
    discardFile(picked)
  }
}

type Writing = {
  readonly adjustStock: boolean
  /**
   * Asked anew through a function, because the user may stop while the writing is under way.
   */
  readonly shouldStop: () => boolean
  readonly onProgress: ImportProgress
  readonly isMove: boolean
}

async function write(
  file: PlannedFile,
  name: string,
  { adjustStock, shouldStop, onProgress, isMove }: Writing,
): Promise<Omit<ImportOutcome, 'kind' | 'party' | 'wasStopped'>> {
  if (file.kind === 'invoices') {
    return applyInvoiceImport(file.plan.groups, { adjustStock, shouldStop }, onProgress)
  }
  // A workbook is marked with its own name, any other file with fixed words.
  const label = isWorkbookName(name) ? name : 'ملف CSV من الهاتف'
  // A stock of 0 or none doesn't count; a negative one does.
  const bringsGoods = file.kind === 'products' && file.plan.rows.some(({ stock }) => stock)
  const options = isMove ? await moveImportOptions(label, bringsGoods) : { mark: newImportMark(label) }
  // Has to end before finishMoveImport below. After a stop, that step is still taken for products
  // but not for parties.
  const counts = await writeRecords(file, { ...options, shouldStop }, onProgress)
  // The goods that came before a stop are on the shelves.
  if (isMove && (file.kind === 'products' || !shouldStop()))
    await finishMoveImport(file.kind === 'products' ? file.kind : LIST_OF[file.party])
  return counts
}

/**
 * Leaving invoices out lets TypeScript conclude that whatever isn't products has a `party`.
 */
type RecordsFile = Exclude<PlannedFile, { readonly kind: 'invoices' }>

function writeRecords(
  file: RecordsFile,
  options: PartyImportOptions & Stoppable,
  onProgress: ImportProgress,
): Promise<ImportCounts | ProductImportCounts> {
  if (file.kind === 'products') return importProducts(file.plan.rows, onProgress, options)
  // A sheet of openings has no collection of its own, so its rows go to the list of the party it
  // was planned for.
  return importParties(LIST_OF[file.party], file.plan.rows, onProgress, options)
}

/**
 * Leads from a party to its collection, and also gives the kind whose name showSheet looks for in
 * a sheet's name.
 */
const LIST_OF = { customer: 'customers', supplier: 'suppliers' } as const
const PARTIES = ['customer', 'supplier'] as const
