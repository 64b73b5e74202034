/** The site diary: what was done on a project each day, beside the wages and expenses of that day. */
import type { Books } from '@/core/books'
import { ofProject } from '@/core/projects/project'
import { paysForDays } from '@/core/projects/settledDays'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import type { DayWindow } from '@/core/values/periods'
import { wagesOf } from './labour'
import { daysWithin } from './workDays'

/** Free text of the diary: it moves no stock. */
export type DiaryMaterial = { readonly name: string; readonly qty?: number; readonly unit?: string }

export type DiaryInput = {
  readonly projectId: RecordId
  readonly date: IsoDay
  /** How many were on the site. */
  readonly workers?: number
  readonly workDone?: string
  readonly materials?: readonly DiaryMaterial[]
  readonly notes?: string
  readonly weather?: string
}

export type SiteDiaryEntry = StoredRecord & DiaryInput

export type DiaryDay = {
  readonly date: IsoDay
  readonly entry?: SiteDiaryEntry
  readonly labour: readonly { readonly name: string; readonly rate: MoneyAmount }[]
  readonly labourTotal: MoneyAmount
  /** The day's expenses, and in `expenses` their count. Payments of wages are not among them. */
  readonly spent: MoneyAmount
  readonly expenses: number
}

/** What the weather of a day is called. An entry may carry another word. */
export const SITE_WEATHER: readonly string[] = [
  'صحو',
  'غائم',
  'ممطر',
  'رياح قوية',
  'غبار',
  'حر شديد',
  'برد شديد',
]

/** One entry for a project and a day: writing the day again replaces it. */
export function siteDiaryId(day: IsoDay, projectId: RecordId): RecordId {
  return `${day}_${projectId}`
}

/** The materials to store; nothing where none has a name. */
export function cleanMaterials(typed: Rows<Partial<DiaryMaterial>>): DiaryMaterial[] | undefined {
  const materials = (typed ?? NO_ROWS).flatMap((material) => {
    const name = cleanText(material.name)
    const qty = isPositive(material.qty) ? material.qty : undefined
    return name ? withoutAbsent({ name, qty, unit: cleanText(material.unit) }) : []
  })
  return materials.length > 0 ? materials : undefined
}

export function materialsLine(materials: Rows<DiaryMaterial>): string {
  return (materials ?? NO_ROWS)
    .map(({ name, qty, unit }) => [name, qty, unit].filter(Boolean).join(' '))
    .join('، ')
}

export function diaryProblem(typed: Partial<DiaryInput>): string | null {
  const { projectId, date, workers = 0, workDone, materials, notes, weather } = typed
  if (!projectId) return 'اختر المشروع.'
  if (!isIsoDay(date)) return 'اختر اليوم.'
  if (!Number.isInteger(workers) || workers < 0) return 'اكتب عدد العمال بالأرقام.'

  const isWritten = workers > 0 || cleanMaterials(materials) || [workDone, notes, weather].some(cleanText)
  return isWritten ? null : 'اكتب ما أُنجز اليوم أو عدد العمال أو ملاحظة.'
}

type Dated = { readonly date: IsoDay }

const newestDayFirst = (a: Dated, b: Dated) => compareText(b.date, a.date)

export function diaryOf(diary: Rows<SiteDiaryEntry>, projectId: RecordId): SiteDiaryEntry[] {
  return [...ofProject(diary, projectId)].sort(newestDayFirst)
}

type DiaryLists = Pick<Books, 'labourDays' | 'expenses'> & { readonly diary?: Rows<SiteDiaryEntry> }

/** The days on which anything was written, worked or spent on a project, newest first. */
export function diaryDays(projectId: RecordId, lists: DiaryLists, window?: DayWindow): DiaryDay[] {
  const byDay = <Row extends Dated & { readonly projectId?: RecordId }>(rows: Rows<Row>) =>
    groupBy(daysWithin(rows, window, projectId), ({ date }) => date)

  const paidWages = paysForDays({ labourDays: lists.labourDays })
  const entries = byDay(lists.diary)
  const labour = byDay(lists.labourDays)
  const expenses = byDay(ofProject(lists.expenses, projectId).filter(({ id }) => !paidWages(id)))

  const dayOf = (date: IsoDay): DiaryDay =>
    withoutAbsent({
      date,
      entry: entries.get(date)?.at(-1),
      labour: labour.get(date)?.map(({ workerName, rate }) => ({ name: workerName, rate })) ?? NO_ROWS,
      labourTotal: wagesOf(labour.get(date)),
      spent: sumOf(expenses.get(date), ({ amount }) => amount),
      expenses: expenses.get(date)?.length ?? 0,
    })
  const dates = new Set([...entries.keys(), ...labour.keys(), ...expenses.keys()])
  return Array.from(dates, dayOf).sort(newestDayFirst)
}
