/** The finished books of a demo shop: what its kit told, laid over the base ledger, with the money taken to the bank. */
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { ledgerOf } from '@/core/accounting/statements/accountLedger'
import type { Books } from '@/core/books'
import { ACCOUNT } from '@/core/money/chart'
import type { CardSettlement } from '@/core/money/settlement'
import type { MoneyTransfer } from '@/core/money/transfer'
import { oldestFirst } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import type { BusinessSettings } from '@/core/settings/settings'
import { isoTime } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import type { DemoSeed } from '@/features/demo/demoSeed'
import { d } from './amounts'
import { shopBase } from './shopBase'
import type { ShopKit } from './shopKit'
import type { ShiftSpec } from './tillShifts'

type Own = {
  readonly settings: Partial<BusinessSettings> & Pick<BusinessSettings, 'businessType' | 'merchantName'>
  /** What the shop kit has no step for. */
  readonly books?: Books
  /** Sales that it did not write. They have no number yet. */
  readonly otherSales?: readonly InvoiceRecord[]
  readonly otherPayments?: readonly Payment[]
}

/** What always stays in the drawer. */
const CASH_KEPT = d(1500)
const DEPOSIT_STEP = d(500)

const CARD_FEE = 0.01

/** So many days until the bank pays out what was paid by card. */
const CARD_DAYS = 3

const WEEKS = [-49, -42, -35, -28, -21, -14, -7, -1] as const

export function shopSeed(base: DemoSeed, kit: ShopKit, own: Own): DemoSeed {
  const { settings, books, otherSales = [], otherPayments = [] } = own
  const { nextNumber, nextReceipt, nextPayout, nextSerial, ...told } = kit.finish()
  const start = shopBase(base)
  const payments = [...told.payments, ...otherPayments]
  const ledger: DemoSeed = {
    ...start,
    ...told,
    invoices: numbered([...told.invoices, ...otherSales]),
    payments,
    categories: [...(start.categories?.filter(({ kind }) => kind === 'expense') ?? []), ...told.categories],
    expenses: [...(start.expenses ?? []), ...told.expenses],
    ...books,
    settings: {
      ...start.settings,
      ...settings,
      nextNumber: nextNumber + otherSales.length,
      nextReceiptNumber: nextReceipt,
      nextPayoutNumber: nextPayout,
      nextPurchaseNumber: nextSerial,
      nextClosingNumber: 1,
    },
  }
  const settled = { ...ledger, settlements: cardPayouts(kit, payments) }
  const banked = { ...settled, transfers: deposits(kit, settled) }
  return { ...banked, shifts: kit.shifts(banked, shiftsOf(kit)) }
}

/** The kit begins at 1, and numbers follow the time of writing. */
function numbered(invoices: readonly InvoiceRecord[]): InvoiceRecord[] {
  return [...invoices].sort(oldestFirst).map((invoice, place) => ({ ...invoice, number: String(place + 1) }))
}

/** Once a week the bank pays out the cards of the days before. */
function cardPayouts(kit: ShopKit, payments: readonly Payment[]): CardSettlement[] {
  const byCard = payments.filter(({ method }) => method === 'card')
  return WEEKS.flatMap((week, place) => {
    const [date, before] = [kit.day(week), WEEKS[place - 1]]
    const from = before === undefined ? '' : kit.day(before - CARD_DAYS)
    const covered = byCard.filter(
      (payment) => payment.date > from && payment.date <= kit.day(week - CARD_DAYS),
    )
    const gross = sumPayments(covered)
    if (gross === 0) return []
    const fee = roundHalfUp(gross * CARD_FEE)
    const paymentIds = covered.map(({ id }) => id)
    const payout = { id: `st-${place + 1}`, date, gross, fee, method: 'bank', paymentIds }
    return [{ ...payout, createdAt: kit.at(date, 12), ...kit.accounts }]
  })
}

/** Once a week the shop takes to the bank what its drawer will not need. */
function deposits(kit: ShopKit, ledger: DemoSeed): MoneyTransfer[] {
  const drawer = ledgerOf(journalOfLedger(ledger), ACCOUNT.cash).rows
  let deposited = 0
  return WEEKS.flatMap((week, place) => {
    const date = kit.day(week)
    const lowest = Math.min(...drawer.filter((row) => row.date >= date).map(({ balance }) => balance))
    const spare = Number.isFinite(lowest) ? lowest - deposited - CASH_KEPT : 0
    const amount = Math.floor(spare / DEPOSIT_STEP) * DEPOSIT_STEP
    if (amount <= 0) return []
    deposited += amount
    const transfer = { id: `tf-${place + 1}`, date, from: ACCOUNT.cash, to: ACCOUNT.bank, amount }
    return [{ ...transfer, note: 'إيداع في المصرف', createdAt: kit.at(date, 21), ...kit.accounts }]
  })
}

/** The last fortnight's, and today's, which is still open. */
function shiftsOf(kit: ShopKit): ShiftSpec[] {
  const closed = Array.from({ length: 14 }, (_, place): ShiftSpec => {
    const date = kit.day(place - 14)
    const off = [0, 0, -2, 0, 0, 1, 0][place % 7]
    return {
      id: `sh-${date}`,
      open: kit.at(date, 9, 5),
      close: kit.at(date, 20, 30),
      float: 200,
      off,
      ...(off && { note: 'فرق في الفكة' }),
      ...(place % 5 === 2 && { drawerOpens: 1 }),
    }
  })
  const opened = kit.at(kit.today, 7)
  return opened < isoTime() ? [...closed, { id: `sh-${kit.today}`, open: opened, float: 200 }] : closed
}
