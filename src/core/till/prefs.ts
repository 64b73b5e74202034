/** How the till behaves on one device. */
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'

export type PosPrefs = {
  readonly v: 1
  readonly openOnStart: boolean
  /** Absent, the device's choice for all its invoices holds. */
  readonly printAfterSale?: boolean
  /** Absent means compact. */
  readonly tiles?: 'compact' | 'large'
  /** Absent means on. */
  readonly sound?: boolean
  /** Absent means the paper of invoices, as "sheet" does. */
  readonly receiptPaper?: '80mm' | '58mm' | 'sheet'
  readonly drawer?: { readonly auto?: boolean; readonly printer?: string; readonly pin?: 2 | 5 }
  readonly bankAccountId?: RecordId
}

export const POS_PREFS_DEFAULTS: PosPrefs = { v: 1, openOnStart: false }

function oneOf<const Choice>(value: unknown, ...choices: Choice[]): Choice | undefined {
  return choices.find((choice) => choice === value)
}

const wordOf = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/** What is unfit in the stored preferences is left out. */
export function readPrefs(stored: unknown): PosPrefs {
  if (!isPlainMap(stored)) return POS_PREFS_DEFAULTS
  return withoutAbsent({
    v: 1,
    openOnStart: stored.openOnStart === true,
    printAfterSale: oneOf(stored.printAfterSale, true, false),
    tiles: oneOf(stored.tiles, 'compact', 'large'),
    sound: oneOf(stored.sound, true, false),
    receiptPaper: oneOf(stored.receiptPaper, '80mm', '58mm', 'sheet'),
    drawer: isPlainMap(stored.drawer) ? readDrawer(stored.drawer) : undefined,
    bankAccountId: wordOf(stored.bankAccountId),
  })
}

function readDrawer({ auto, printer, pin }: PlainMap): PosPrefs['drawer'] {
  const drawer = withoutAbsent({
    auto: oneOf(auto, true, false),
    printer: wordOf(printer),
    pin: oneOf(pin, 2, 5),
  })
  return Object.keys(drawer).length > 0 ? drawer : undefined
}

/** Nothing where receipts come out on the paper of invoices. */
export function tillPaper({ receiptPaper }: PosPrefs): '80mm' | '58mm' | undefined {
  return receiptPaper === 'sheet' ? undefined : receiptPaper
}
