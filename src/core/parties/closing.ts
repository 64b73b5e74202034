/** A final statement that closes a party's running account. It folds rows away; it changes no balance. */
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { PartyKind } from './partyEntry'

export type AccountClosing = StoredRecord & {
  readonly party: PartyKind
  readonly partyId: RecordId
  readonly partyName: string
  readonly date: IsoDay
  /** Closes the customer's account on this project alone. */
  readonly projectId?: RecordId
  /** The sales and returns that it covers. */
  readonly invoiceIds: readonly RecordId[]
  /** The payments that it counts on them. Final invoices of earlier versions name none. */
  readonly paymentIds?: readonly RecordId[]
  /** The rows of a supplier's account that it covers. */
  readonly entryIds?: readonly RecordId[]
  readonly totalSales: MoneyAmount
  readonly totalReturns: MoneyAmount
  readonly totalPaid: MoneyAmount
  /** What had become free on its documents and was spent by then, by what took it. Below zero, money of others paid them. */
  readonly spent?: Readonly<Record<RecordId, MoneyAmount>>
  /** The exchange differences among a supplier's rows. */
  readonly fxDifference?: MoneyAmount
  /** The net of all that it covers, signed as the account is. */
  readonly balance: MoneyAmount
  /** What goes forward; 0 where the closing settled the account. */
  readonly carried: MoneyAmount
  /** What the whole account stood at on that day, with what the closing does not gather: an old debt, money on account. */
  readonly account?: MoneyAmount
  readonly notes?: string
  /** Retention that the customer still held on that day. */
  readonly held?: MoneyAmount
  /** Given the first time the closing is shown. */
  readonly serial?: number
  /** The letter of the member who gave out its number; none for the owner's. It is part of that number. */
  readonly series?: string
}

/** Without the serial, which print adds. */
export function closingTitle({ party }: Pick<AccountClosing, 'party'>): string {
  return party === 'supplier' ? 'كشف حساب نهائي' : 'فاتورة نهائية'
}

/** The rest of the account under a closing that is not all of it. */
export function accountBeyond({ carried, account = carried }: Pick<AccountClosing, 'carried' | 'account'>) {
  if (account === carried) return undefined
  return {
    rest: { label: 'خارج هذه الفاتورة', amount: account - carried },
    whole: account < 0 ? { label: 'رصيد له', amount: -account } : { label: 'الحساب كله', amount: account },
  }
}

/** An old debt may stand beside it. */
export const settledLabel = (closing: Pick<AccountClosing, 'carried' | 'account'>) =>
  accountBeyond(closing) ? 'الفاتورة مسدَّدة' : 'الحساب مسدَّد'

/** A customer may have got back more than he had paid. Of a supplier's account, only what was paid is added up. */
export const paidLabel = ({ totalPaid }: Pick<AccountClosing, 'totalPaid'>) =>
  totalPaid < 0 ? 'أُعيد للزبون' : 'المدفوع'

export function isSettled({ carried }: Pick<AccountClosing, 'carried'>): boolean {
  return carried === 0
}
