import type { ReportPeriod } from '@/core/reports/reportPeriods'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { mergeSettings } from '@/core/settings/settings'
import { capabilitiesOf } from '@/core/team/capabilities'
import {
  col,
  currencyCodeOf,
  decimalsOf,
  delta,
  findParty,
  finish,
  makeKit,
  moneyNumber,
  moneyText,
  pct,
  pctText,
  qty,
  row,
} from './kit'
import { aReportContext, SHOP } from './testing/shop'

const MAY: ReportPeriod = {
  from: '2024-05-01',
  to: '2024-05-20',
  label: 'مايو 2024',
  period: 'this_month',
  asOf: false,
  versus: 'عن الشهر الماضي',
}

const aKit = (args = {}, ctx = {}, options = {}) =>
  makeKit('sales', { kind: 'sales', ...args }, aReportContext(ctx), MAY, options)

it('writes a negative figure with a word, never with a sign', () => {
  expect([moneyText(-1_500, 3), moneyText(1_234_567, 2), moneyText(-0, 3)]).toEqual([
    '1.5 بالسالب',
    '1,234.57',
    '0',
  ])
  expect([qty(-2.5), pctText(0.1234), pctText(-0.05)]).toEqual(['2.5 بالسالب', '12.3%', '5% بالسالب'])
  expect([moneyNumber(-1, 2), pct(Number.NaN)]).toEqual([0, 0])
})

it.each([
  [5, 3],
  [-1, 0],
  [2.9, 2],
])('reads %d stored decimals as %d', (decimals, read) => {
  expect(decimalsOf({ decimals })).toBe(read)
})

it.each([
  ['$', 'USD'],
  ['د.ل', 'LYD'],
  ['', 'LYD'],
  [' ريال ', 'ريال'],
])('names the currency "%s" %s', (currencySymbol, code) => {
  expect(currencyCodeOf(mergeSettings({ currencySymbol }))).toBe(code)
})

it.each([
  [100, 30],
  [2.7, 2],
  ['5', 5],
  [0, 8],
  ['many', 8],
  [null, 8],
])('lets the model read %s rows as %d', (limit, rows) => {
  expect(aKit({ limit }).limit).toBe(rows)
})

it.each([
  [1_120_000, 1_000_000, 'money', 'زاد 12% عن الشهر الماضي'],
  [1_002_000, 1_000_000, 'money', 'بدون تغيير يُذكر عن الشهر الماضي'],
  [250_000, 0, 'money', 'أعلى بـ 250 عن الشهر الماضي'],
  [300_000, -100_000, 'profit', 'أحسن بـ 400 عن الشهر الماضي'],
  [31.4, 29.9, 'points', 'زاد 1.5 نقطة عن الشهر الماضي'],
  [3, 3, 'count', 'بدون تغيير عن الشهر الماضي'],
  [0, 0, 'money', undefined],
  [5, undefined, 'money', undefined],
] as const)('compares %d with %s (%s): %s', (current, previous, kind, sentence) => {
  expect(delta(aKit(), current, previous, kind)).toBe(sentence)
})

describe('finish', () => {
  const rows = (count: number) => Array.from({ length: count }, (_, at) => row([`${at}`]))
  const columns = [col('الصنف')]
  const sections = [
    { columns, rows: [] },
    { columns, rows: rows(150) },
    { columns, rows: rows(150), keepTail: true },
    { columns, rows: rows(1), total: row(['المجموع'], { strong: true }) },
  ]

  it('cuts a long report, and keeps heads and totals', () => {
    const { view } = finish(aKit(), { title: 'تقرير', sections })
    expect(view.sections.map((section) => section.rows.length)).toEqual([150, 50, 0])
    expect(view.sections[1]?.rows[0]?.cells).toEqual(['100'])
    expect(view.sections[1]).not.toHaveProperty('keepTail')
    expect(view.truncated).toBe(true)
  })

  it('leaves nothing out of a report that is asked for in full', () => {
    const { view } = finish(aKit({}, {}, { full: true }), { title: 'تقرير', sections })
    expect(view.sections.map((section) => section.rows.length)).toEqual([150, 150, 1])
    expect(view).not.toHaveProperty('truncated')
  })

  it('says so when nothing happened, and drops what is no figure', () => {
    const digested = { figures: { sales: Number.NaN, count: -0 }, columns: ['name'] }
    const { view, digest } = finish(
      aKit(),
      { title: 'تقرير', sections: [], notes: [false, 'ملاحظة'] },
      digested,
    )
    expect(view.notes).toEqual(['لا توجد حركات في هذه الفترة', 'ملاحظة'])
    expect(digest).toEqual({ report: 'sales', period: 'مايو 2024', currency: 'LYD', figures: { count: 0 } })
  })

  it('offers only the pages that the member may open', () => {
    const cashier = aKit({}, { can: capabilitiesOf('cashier') })
    expect(finish(cashier, { title: 'تقرير', sections: [], href: '/purchases' }).view.href).toBeUndefined()
    expect(cashier.href('/invoice?id=1')).toBe('/invoice?id=1')
  })

  it('tells the model how many rows it does not see', () => {
    const digested = { columns: ['n'], rows: Array.from({ length: 12 }, (_, at) => [at]) }
    const { digest } = finish(aKit(), { title: 'تقرير', sections: [] }, digested)
    expect([digest.rows?.length, digest.more]).toEqual([8, 4])
  })
})

it('knows a customer by id, by a part of his name and by what the user calls him', () => {
  const notebook = [{ targetKind: 'customer', alias: 'الجار', targetId: 'huda' }]
  const namesakes = ['أ', 'ب'].map((mark) => aCustomer({ id: mark, name: `سالم ${mark}` }))
  const asked = (target: string, customers = SHOP.customers) =>
    findParty(aKit({ target }, { notebook, ledger: { ...SHOP, customers } }), 'customer')

  expect(asked('huda')).toMatchObject({ name: 'هدى' })
  expect(asked('سال')).toMatchObject({ id: 'salem' })
  expect(asked('الجار')).toMatchObject({ id: 'huda' })
  expect(asked(' ')).toBeUndefined()
  expect(asked('سالم', namesakes)).toEqual({ error: 'ambiguous', candidates: ['سالم أ', 'سالم ب'] })
  expect(asked('هدى العلي')).toEqual({ error: 'not_found', candidates: ['هدى'] })
})
