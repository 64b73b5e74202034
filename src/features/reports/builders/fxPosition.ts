/** What the business owes abroad, and what paying it today would gain or lose. */
import { CURRENCIES, currencyInfo, HOME_CURRENCY, isHome, rateProblem } from '@/core/money/currencies'
import { type ForeignPayable, foreignPayables, settleForeign } from '@/core/parties/foreignPayables'
import { addTo } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { type MoneyAmount, SCALE } from '@/core/values/money'
import { formatNumber, roundTo, sumOf } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { finish } from '@/features/reports/finish'
import { link, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { amountIn } from './landedCosts'
import { NAMELESS } from './trade'

/**
 * Keyed by currency code. The rate is the home money paid for one unit of the foreign currency.
 */
type RateTable = ReadonlyMap<string, number>

/**
 * One supplier's standing in one currency. A negative owed amount is money paid ahead. The average
 * rate and today's figures are filled only for a real debt, and today's also need a usable rate
 * for that currency.
 */
type Position = ForeignPayable & {
  readonly supplierId: RecordId
  readonly name: string
  readonly averageRate?: number
  /** The debt at today's rate, and what that is beyond its amount in the books. */
  readonly today?: { readonly value: MoneyAmount; readonly difference: MoneyAmount }
}

/** Today's rates as somebody says them: "الدولار 7.25 واليورو 8.1". One figure alone is for the one currency owed. */
export function ratesIn(text: string | undefined, owed: readonly string[]): RateTable {
  // Digits, the decimal mark and letter case are evened out first, because the search below
  // compares lower-case words and its pattern expects Latin digits.
  const said = toLatinDigits(text ?? '')
    .replaceAll('٫', '.')
    .toLowerCase()
  // Gives a list of one number or none, so that callers can flatten a miss away. A decimal comma
  // is read as a point: "7,25" becomes 7.25.
  const numberAfter = (at: number) => {
    const [written] = /\d+(?:[.,]\d+)?/.exec(said.slice(at)) ?? []
    return written ? [Number(written.replace(',', '.'))] : []
  }
  // Each foreign currency is looked for by code, name and symbol, and its rate is the first number
  // after the word. In "usd 7.25 eur 8.1" the search after "usd" finds 7.25 and the one after
  // "eur" finds 8.1.
  const named = CURRENCIES.filter(({ code }) => !isHome(code)).flatMap(({ code, name, symbol }) => {
    const words = [code, name, symbol].map((word) => word.toLowerCase())
    const rates = words.flatMap((word) => {
      const at = said.indexOf(word)
      return at < 0 ? [] : numberAfter(at + word.length)
    })
    // Several words may match the same currency. The first hit wins, so the code comes before the
    // name and the name before the symbol.
    return rates.slice(0, 1).map((rate) => [code, rate] as const)
  })
  // Set only when exactly one currency is owed. With two or more, a bare figure could belong to
  // either, so it is not used.
  const [only] = owed.length === 1 ? owed : []
  // Named currencies take precedence over the bare figure. With only USD owed, "7.25" gives a USD
  // rate of 7.25.
  const read = named.length > 0 || !only ? named : numberAfter(0).map((rate) => [only, rate] as const)
  // Rates that rateProblem objects to are left out, so the report treats that currency as having
  // no rate given.
  return new Map(read.filter(([code, rate]) => !rateProblem(code, rate)))
}

export function buildFxPosition(kit: ReportKit): Report {
  const { positions, rates } = positionsOf(kit)
  const isRated = rates.size > 0
  // Suppliers paid ahead stay in the table but not in these totals, or their prepayments would
  // hide part of what is owed to others.
  const owing = positions.filter(({ owed }) => owed > 0)
  const owed = new Map<string, MoneyAmount>()
  for (const position of owing) addTo(owed, position.currency, position.owed)
  const booked = sumOf(owing, (position) => position.booked)
  // Summing all positions is enough here, since positionsOf gives today's figures only to those
  // with a debt and a rate.
  const value = sumOf(positions, ({ today }) => today?.value ?? 0)
  const difference = sumOf(positions, ({ today }) => today?.difference ?? 0)

  const { text, money } = columnsFor<Position>(kit)
  const list = tableOf(
    positions,
    [
      text('المورّد', 'supplier', ({ name }) => name),
      { name: 'currency', value: ({ currency }) => currency },
      {
        label: 'الباقي بالعملة',
        kind: 'money',
        text: owedText,
        name: 'owed',
        // The digest gets whole currency units, while the table shows the worded amount from
        // owedText.
        value: (position) => position.owed / SCALE,
      },
      {
        ...money('بالدينار في الدفاتر', 'booked_lyd', (position) => position.booked),
        // Shows the booked amount without its sign, because the column beside it already says when
        // money was paid ahead.
        text: (position) => kit.money(Math.abs(position.booked)),
      },
      {
        label: 'متوسط السعر',
        kind: 'number',
        text: ({ averageRate }) => (averageRate === undefined ? NOTHING : formatNumber(averageRate, 4)),
        name: 'avg_rate',
        value: ({ averageRate = 0 }) => roundTo(averageRate, 4),
      },
      isRated && {
        label: 'بسعر اليوم',
        kind: 'money',
        // The column appears once any rate is known, so a supplier owed in another currency can
        // still have no value and shows the placeholder.
        text: ({ today }) => (today ? kit.money(today.value) : NOTHING),
      },
      isRated && {
        label: 'الفرق',
        text: ({ today }) => (today ? differenceText(kit, today.difference) : NOTHING),
      },
    ],
    ({ supplierId, today }) => ({
      tone: today && differenceTone(today.difference),
      href: kit.href(link.supplier(supplierId)),
    }),
  )

  // Empty headline figures are filtered out before the cut to four, so they take no place.
  // Currencies come first: with four of them owed, the booked total and the difference no longer
  // fit. In the digest the difference appears as either a loss or a saving, both positive, and as
  // neither when it is zero.
  return finish(
    kit,
    {
      title: 'الالتزامات بالعملات',
      headline: [
        ...Array.from(owed, ([currency, amount]) => ({
          label: `علينا ${currencyInfo(currency).name}`,
          value: amountIn(currency, amount),
          tone: 'debt' as const,
        })),
        owed.size > 0 && { label: 'بالدينار في الدفاتر', value: kit.money(booked) },
        difference !== 0 && {
          label: 'إذا سُدّد اليوم',
          value: differenceText(kit, difference),
          tone: differenceTone(difference),
        },
      ]
        .filter((figure) => figure !== false)
        .slice(0, 4),
      sections: [list.view],
      notes: [
        positions.length === 0 && 'لا توجد التزامات بالعملات الأجنبية.',
        positions.some(({ estimated }) => estimated) &&
          '«تقديري»: جزء من الرقم محسوب من دفعات بالدينار، وليس مسجّلًا بالعملة.',
        owed.size > 0 && !isRated && 'اذكر سعر الصرف اليوم ليُحسب الفرق إذا سُدّد المبلغ الآن.',
        'حسابات الزبائن بالدينار، فلا توجد عليهم ديون بالعملة.',
      ],
      href: '/suppliers',
    },
    {
      figures: {
        booked_lyd: kit.num(booked),
        ...figuresOf('owed', owed, (amount) => amount / SCALE),
        ...figuresOf('rate', rates, (rate) => rate),
        ...(isRated && { at_rate_lyd: kit.num(value) }),
        ...(difference > 0 && { loss_if_paid_today: kit.num(difference) }),
        ...(difference < 0 && { saving_if_paid_today: kit.num(-difference) }),
      },
      ...list.digest,
    },
  )
}

/**
 * Turns a map by currency into flat digest keys: the name "owed" with USD gives "owed_usd".
 */
function figuresOf(
  name: string,
  byCurrency: ReadonlyMap<string, number>,
  figureOf: (value: number) => number,
): Record<string, number> {
  return Object.fromEntries(
    Array.from(byCurrency, ([code, value]) => [`${name}_${code.toLowerCase()}`, figureOf(value)]),
  )
}

/** Each supplier's debt in each currency, the largest first. */
function positionsOf(kit: ReportKit): {
  readonly positions: readonly Position[]
  readonly rates: RateTable
} {
  const { purchases, entries, expenses } = kit.ledger
  // Names as written on purchases, for suppliers that the name lookup doesn't find. Blank names
  // are skipped, and a later purchase in the list replaces an earlier one for the same supplier.
  const billedAs = new Map(
    purchases?.flatMap(({ supplierId, supplierName }) =>
      cleanText(supplierName) ? [[supplierId, cleanText(supplierName)]] : [],
    ),
  )
  const open = Array.from(foreignPayables(purchases, entries, expenses), ([supplierId, payables]) =>
    payables.map((payable) => ({
      ...payable,
      supplierId,
      name: kit.names().supplier(supplierId) ?? billedAs.get(supplierId) ?? NAMELESS,
    })),
  ).flat()
  // Only currencies with a real debt count here, so a prepayment in euros doesn't stop a bare
  // figure from being read as the dollar rate.
  const owedIn = new Set(open.filter(({ owed }) => owed > 0).map(({ currency }) => currency))
  const rates = ratesIn(kit.target, [...owedIn].sort(compareText))
  const { decimals } = currencyInfo(HOME_CURRENCY)
  // Largest booked debt first. The sort works in place, which is harmless as the list was built
  // just above.
  const positions = open
    .sort((a, b) => b.booked - a.booked)
    .map((payable): Position => {
      const { owed, booked, currency } = payable
      const rate = owed > 0 ? rates.get(currency) : undefined
      // Nothing is left to settle on a zero or prepaid position, so it goes back without a rate,
      // and no division by zero can follow.
      if (owed <= 0) return payable
      // Home money per foreign unit as the books have it: 7,000 booked for 1,000 owed gives 7.
      const averageRate = booked > 0 ? booked / owed : undefined
      if (rate === undefined) return { ...payable, averageRate }
      // Settles the whole debt on paper at today's rate. If it relieves 7,000 of booked debt with
      // an fx of 250, paying today costs 7,250 and the difference is a loss of 250.
      const { relieved, fx } = settleForeign(payable, owed, rate, decimals)
      return { ...payable, averageRate, today: { value: relieved + fx, difference: fx } }
    })
  return { positions, rates }
}

function owedText({ currency, owed, estimated }: Position): string {
  // The sign is turned because the words already say that the money was paid ahead.
  if (owed < 0) return `${amountIn(currency, -owed)} مدفوع مقدمًا`
  return estimated ? `${amountIn(currency, owed)} تقديري` : amountIn(currency, owed)
}

/**
 * A positive difference means paying costs more than the books hold, which is a loss. The word
 * carries the direction, so the figure is always shown positive.
 */
function differenceText({ money }: Pick<ReportKit, 'money'>, difference: MoneyAmount): string {
  if (difference === 0) return 'بدون فرق'
  return difference > 0 ? `خسارة ${money(difference)}` : `توفير ${money(-difference)}`
}

function differenceTone(difference: MoneyAmount): 'debt' | 'paid' | undefined {
  if (difference === 0) return undefined
  return difference > 0 ? 'debt' : 'paid'
}
