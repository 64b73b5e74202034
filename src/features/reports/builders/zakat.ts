/** What the business would give as alms: a fortieth of what it has beyond its debts, from a certain wealth on. */
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { ACCOUNT, holdsMoney } from '@/core/money/chart'
import { type MoneyAmount, SCALE } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { finish } from '@/features/reports/finish'
import { col, type Report, type ReportKit, row } from '@/features/reports/kit'

/** The least wealth that owes any, in grams of gold. */
const NISAB_GOLD_GRAMS = 85

/**
 * The label of the total row writes 2.5% out by hand, so the two must change together.
 */
const ZAKAT_RATE = 0.025

/** The price of one gram as it was typed. A comma is always the decimal point here. */
export function goldPrice(text: string | undefined): MoneyAmount | undefined {
  // The first number among the words is taken, so "السعر ٣٥٠٫٥" gives 350.5. A thousands comma is
  // read as a point too: "1,250" becomes 1.25.
  const [price] = /\d+(\.\d+)?/.exec(toLatinDigits(text ?? '').replace(/[٫,]/g, '.')) ?? []
  // No number and a price of 0 both end as undefined, so a price that exists is above 0.
  return roundHalfUp(Number(price ?? 0) * SCALE) || undefined
}

/**
 * Balances are taken as they stand at the period's end; its start plays no part. Assets outside
 * the three sums below, such as any the chart holds besides money, claims and stock, do not enter
 * the base.
 */
export function buildZakat(kit: ReportKit): Report {
  const { assets, totalLiabilities: debts } = balanceSheet(kit.journal(), kit.period.to)
  const sumWhere = (counts: (accountId: string) => boolean) =>
    sumOf(assets, ({ accountId, balance }) => (counts(accountId) ? balance : 0))
  const cash = sumWhere((id) => holdsMoney(id) || id === ACCOUNT.cardClearing)
  const receivables = sumWhere((id) => id === ACCOUNT.receivable || id === ACCOUNT.staffAdvances)
  const stock = sumWhere((id) => id === ACCOUNT.inventory)
  // This falls below 0 when the debts outweigh what is counted.
  const base = cash + receivables + stock - debts
  const price = goldPrice(kit.target)
  const nisab = price && price * NISAB_GOLD_GRAMS
  // Without a gold price only a base of 0 or less is exempt, so a positive base still gets a
  // figure and the notes ask for the price. A base equal to the threshold owes: at 400 a gram it
  // is 85 × 400 = 34,000, and a base of 34,000 gives 850, while 33,999 gives 0.
  const isExempt = base <= 0 || (nisab !== undefined && base < nisab)
  const zakat = isExempt ? 0 : roundHalfUp(base * ZAKAT_RATE)
  const toneOf = (amount: MoneyAmount) => (amount < 0 ? ('debt' as const) : undefined)

  return finish(
    kit,
    {
      title: 'الزكاة',
      headline: [
        { label: 'الزكاة المستحقة', value: kit.money(zakat), tone: zakat === 0 ? undefined : 'accent' },
        { label: 'الوعاء', value: kit.money(base), tone: toneOf(base) },
      ],
      sections: [
        {
          columns: [col('البند'), col('المبلغ', 'money')],
          rows: [
            row(['النقدية والمصارف', kit.money(cash)], { tone: toneOf(cash) }),
            row(['الديون المرجوّة على الزبائن والموظفين', kit.money(receivables)]),
            row(['البضاعة بالتكلفة', kit.money(stock)]),
            row(['يُخصم منها: الديون المستحقة عليك', kit.money(debts)], { tone: 'debt' }),
            row(['الوعاء', kit.money(base)], { strong: true, tone: toneOf(base) }),
            ...(nisab ? [row([`النصاب (${NISAB_GOLD_GRAMS} غرام ذهب)`, kit.money(nisab)])] : []),
          ],
          total: row(['الزكاة 2.5%', kit.money(zakat)], { strong: true }),
        },
      ],
      notes: [
        'حساب تقريبي للمعلومة: الزكاة تجب إذا بلغ المال النصاب ومرّ عليه حول قمري. راجع أهل العلم في حالتك.',
        nisabNote(kit, base, nisab),
        'الديون على الزبائن محسوبة كلها، فاستبعد منها ما لا يُرجى تحصيله.',
      ],
      href: '/accounting',
    },
    {
      figures: {
        cash: kit.num(cash),
        receivables: kit.num(receivables),
        stock: kit.num(stock),
        debts: kit.num(debts),
        base: kit.num(base),
        zakat: kit.num(zakat),
        nisab: nisab && kit.num(nisab),
      },
      notes: [!nisab && 'النصاب يحتاج سعر غرام الذهب', 'تقريبي، للمعلومة'],
    },
  )
}

/**
 * Its comparison must stay in step with isExempt, or the note would contradict the figure above
 * it.
 */
function nisabNote({ money }: ReportKit, base: MoneyAmount, nisab: MoneyAmount | undefined): string {
  if (!nisab) return `للتأكد من النصاب (${NISAB_GOLD_GRAMS} غرام ذهب) يلزم سعر غرام الذهب اليوم.`
  return base >= nisab
    ? `المال بالغ النصاب (${money(nisab)}).`
    : `المال أقل من النصاب (${money(nisab)})، فما عليهش زكاة.`
}
