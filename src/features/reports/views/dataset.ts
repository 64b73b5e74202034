/** What a table is that views are taken over: its columns, who may see them, and how its rows come out of the books. */
import type { Person } from '@/core/parties/resolvePerson'
import type { RecordId } from '@/core/records/record'
import type { DatasetId } from '@/core/reports/viewSpec'
import type { DueInvoice } from '@/core/sales/dues'
import type { BusinessSettings } from '@/core/settings/settings'
import { utcToTripoli } from '@/core/staff/tripoliClock'
import type { CapabilitySet } from '@/core/team/capabilities'
import { normalizeArabic } from '@/core/values/arabicText'
import {
  type IsoDay,
  type IsoTime,
  isIsoDay,
  WEEKDAYS_AR,
  weekdayOf as weekdayNumber,
} from '@/core/values/days'
import { isFiniteNumber, roundHalfUp } from '@/core/values/numbers'
import type { namesOf } from '@/features/reports/kit'
import type { StoreSnapshot } from '@/store/state/snapshot'

export type Value = string | number | null | undefined

export type RowContext = {
  readonly ledger: StoreSnapshot
  readonly today: IsoDay
  readonly can: CapabilitySet
  readonly settings: BusinessSettings
  readonly decimals: number
  readonly names: ReturnType<typeof namesOf>
  readonly products: () => NonNullable<StoreSnapshot['catalog']>
  readonly rows: () => readonly DueInvoice[]
}

type FieldType = 'text' | 'number' | 'money' | 'percent' | 'date'

/** The words of a field that holds codes, in the order in which they are shown. */
type Options = Readonly<Record<string, string>>

export type DatasetField = {
  readonly id: string
  readonly label: string
  readonly type: FieldType
  /** It tells what goods cost. */
  readonly cost?: true
  /** Its keys are the ids of such records, so that one can be asked for by name. */
  readonly entity?: Person['kind'] | 'product'
  /** What rows without a value are called. */
  readonly none?: string
  /** The page of the record behind a key. */
  readonly link?: (key: string) => string
  /** A balance is written in the words of who owes whom. */
  readonly reading?: Person['kind']
  readonly options?: Options | ((settings: BusinessSettings) => Options)
}

export type DatasetRow = {
  readonly v: Readonly<Record<string, Value>>
  /** What a value names: the id of a record, or a name that no record carries. */
  readonly k: Readonly<Record<string, string | undefined>>
  /** When its record was written. */
  readonly at?: IsoTime
}

export type Dataset = {
  readonly id: DatasetId
  readonly label: string
  readonly gate: (can: CapabilitySet) => boolean
  readonly fields: readonly DatasetField[]
  /** The field that dates its rows; absent when it stands as of today. */
  readonly date?: string
  /** Its rows know their hour. */
  readonly timed?: true
  /** Its rows may lie ahead. */
  readonly future?: true
  /** Where to look for a window of time instead. */
  readonly windowHint?: string
  /** They carry the named fields alone, as most views read few of them. */
  readonly rows: (context: RowContext, fields: ReadonlySet<string>) => DatasetRow[]
}

type Column<Item> = DatasetField & {
  readonly value: (item: Item, context: RowContext) => Value
  readonly key?: (item: Item, context: RowContext) => string | undefined
}

type Source<Item> = Omit<Dataset, 'fields' | 'rows'> & {
  readonly items: (context: RowContext) => readonly Item[]
  readonly at?: (item: Item) => IsoTime | undefined
  readonly columns: readonly Column<Item>[]
}

/** Each column says once what it is called and where its values come from. */
export function dataset<Item>({ items, at, columns, ...rest }: Source<Item>): Dataset {
  return {
    ...rest,
    fields: columns,
    rows(context, asked) {
      const read = columns.filter(({ id }) => asked.has(id))
      return items(context).map((item) => {
        const v: Record<string, Value> = {}
        const k: Record<string, string | undefined> = {}
        for (const { id, type, value, key } of read) {
          const written = value(item, context)
          // A unit price may carry a fraction of a thousandth, which nobody sees or can ask for.
          v[id] = type === 'money' && isFiniteNumber(written) ? roundHalfUp(written) : written
          if (key) k[id] = key(item, context)
        }
        return { v, k, at: at?.(item) }
      })
    },
  }
}

/** Begins with what no id begins with, and is the same for names that are written alike. */
export function byName(name: string | undefined): string | undefined {
  const folded = normalizeArabic(name ?? '').trim()
  return folded ? `~${folded}` : undefined
}

export const isNameKey = (key: string) => key.startsWith('~')

export const idOrName = (id: RecordId | undefined, name: string | undefined) => id || byName(name)

export function fieldAllowed({ cost }: Pick<DatasetField, 'cost'>, { seeCost }: CapabilitySet): boolean {
  return !cost || seeCost
}

export function optionsOf({ options }: DatasetField, settings: BusinessSettings): Options | undefined {
  return typeof options === 'function' ? options(settings) : options
}

/** From Saturday on. The keys are the numbers that the books keep. */
export const WEEKDAYS: ReadonlyMap<string, string> = new Map(
  [6, 0, 1, 2, 3, 4, 5].map((day) => [String(day), WEEKDAYS_AR[day] ?? '']),
)

export function weekdayOf(day: Value): string | undefined {
  return isIsoDay(day) ? String(weekdayNumber(day)) : undefined
}

/** None for a record that was written on another day than the one it is dated. */
export function hourOf(day: Value, at: IsoTime | undefined): number | null {
  if (!at || Number.isNaN(Date.parse(at))) return null
  const written = utcToTripoli(at)
  return written.slice(0, 10) === day ? Number(written.slice(11, 13)) : null
}

export const hourText = (hour: number) => `${String(hour).padStart(2, '0')}:00`
