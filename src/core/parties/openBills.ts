/**
 * What is still owed of each purchase. All that its supplier was paid, and the goods that he took back, cover his oldest
 * bills first. So the newest ones keep what is left of the debt.
 */
import type { Books } from '@/core/books'
import { foreignDecimals, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import type { Purchase } from '@/core/purchases/purchase'
import { perList, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  type AccountDocument,
  accountDocuments,
  bookedFor,
  type ForeignPayable,
  foreignFace,
  positionsAfter,
  recordsOf,
  type SupplierRecords,
} from './foreignPayables'

/** Below zero where it was paid ahead, and no other bill has used that up. */
export type OpenBill = {
  readonly home: MoneyAmount
  /** In the bill's own currency, unless that is the home currency. */
  readonly foreign: MoneyAmount
  /** What was paid in that currency is not stored, and was worked out from a rate. */
  readonly isEstimated: boolean
}

/** What is left of a purchase or of another debt to him, in dinars. */
type OpenDebt = { readonly date: IsoDay; readonly amount: MoneyAmount }

type OpenAccount = {
  readonly bills: ReadonlyMap<RecordId, OpenBill>
  readonly debts: readonly OpenDebt[]
}

/** What is left of one document, in its own currency and at what that was booked for. */
type OpenPart = {
  readonly document: AccountDocument
  readonly open: MoneyAmount
  readonly isWhole: boolean
  readonly worth: MoneyAmount
}

const HOME_DECIMALS = foreignDecimals(HOME_CURRENCY)

const bookedOf = ({ booked }: { readonly booked: MoneyAmount }) => booked

/** Those that keep a debt in one currency, the newest first. What stands against it has covered the older ones. */
function openPartsOf(
  documents: readonly AccountDocument[],
  { currency, owed }: Pick<ForeignPayable, 'currency' | 'owed'>,
): OpenPart[] {
  let debt = owed
  return documents.toReversed().flatMap((document) => {
    if ((document.currency || HOME_CURRENCY) !== currency) return []
    // An exchange difference was made by the part that is settled.
    const booked = document.booked - (document.difference ?? 0)
    const amount = currency === HOME_CURRENCY ? booked : document.owed
    if (amount * debt <= 0) return []

    const part = Math.min(Math.abs(amount), Math.abs(debt))
    const open = Math.sign(amount) * part
    debt -= open
    const worth = Math.abs(bookedFor(part, { owed: amount, booked }, HOME_DECIMALS))
    return { document, open, isWhole: open === amount, worth }
  })
}

export type SupplierBooks = Pick<Books, 'purchases' | 'entries' | 'expenses'>

/** One supplier's, under the ids of the purchases. Those that are settled are not among them. */
export function openBillsOf(supplierId: RecordId, books: SupplierBooks): ReadonlyMap<RecordId, OpenBill> {
  return openAccountOf(supplierId, books).bills
}

/** All that is open with one supplier, whatever it was for. It adds up to his balance. */
export function openDebtsOf(supplierId: RecordId, books: SupplierBooks): readonly OpenDebt[] {
  return openAccountOf(supplierId, books).debts
}

function openAccountOf(supplierId: RecordId, books: SupplierBooks): OpenAccount {
  const { purchases, entries, expenses } = recordsOf(supplierId, books)
  return openAmong(purchases)(entries, expenses)
}

/** Kept with his purchases: a list asks for each of its bills in turn, and most accounts stay as they are. */
const openAmong = perList((purchases: SupplierRecords['purchases']) =>
  rememberLast((entries: SupplierRecords['entries'], expenses: SupplierRecords['expenses']) =>
    openAccountIn({ purchases, entries, expenses }),
  ),
)

function openAccountIn(records: SupplierRecords): OpenAccount {
  const documents = accountDocuments(records)
  const positions = positionsAfter(documents)
  const homeDebt = sumOf(documents, bookedOf) - sumOf(positions, bookedOf)
  const owed: ForeignPayable[] = [...positions, { currency: HOME_CURRENCY, owed: homeDebt, booked: homeDebt }]

  const purchases = new Map(records.purchases.map((bill) => [bill.id, bill]))
  const bills = new Map<RecordId, OpenBill>()
  const debts: OpenDebt[] = []
  for (const debt of owed) {
    const parts = openPartsOf(documents, debt)
    // Bills of several rates were paid at their average, so what is left stands at another sum than its own rates make.
    let left = { owed: sumOf(parts, ({ worth }) => worth), booked: debt.booked }
    for (const { document, open, isWhole, worth } of parts) {
      const home = bookedFor(worth, left, HOME_DECIMALS)
      left = { owed: left.owed - worth, booked: left.booked - home }
      debts.push({ date: document.date, amount: home })
      const bill = purchases.get(document.id)
      if (!bill) continue
      const isForeign = debt.currency !== HOME_CURRENCY
      bills.set(bill.id, {
        home,
        foreign: isForeign ? open : 0,
        isEstimated: isForeign && (foreignFace(bill).estimated || (!isWhole && debt.estimated === true)),
      })
    }
    // Dinars may stay in the books of a currency in which nothing is owed.
    const last = documents.findLast(({ booked }) => booked * left.booked > 0)
    if (last) debts.push({ date: last.date, amount: left.booked })
  }
  return { bills, debts }
}

/** What was paid or sent back since a bill came. Without an `open` part it is settled. */
export function coveredOf(bill: Purchase, open: Partial<OpenBill> = {}): Pick<OpenBill, 'home' | 'foreign'> {
  const { owed, paid } = foreignFace(bill)
  return {
    home: bill.goodsTotal - bill.paid - (open.home ?? 0),
    foreign: isHome(bill.currency) ? 0 : owed - paid - (open.foreign ?? 0),
  }
}
