/*
 * Tests how sales from before the books fall into a window and then onto a chart. Three fixed
 * rows, two months and a day, are tried against different dates.
 */
import type { PriorSale } from '@/core/sales/priorSale'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { priorWindow, seriesWithPrior } from './priorSales'

/**
 * An id that starts with "m" makes a month, any other a day.
 */
const period = (id: string, date: string, fields: Partial<PriorSale> = {}): PriorSale => ({
  id,
  period: id.startsWith('m') ? 'month' : 'day',
  date,
  sales: 1_000,
  ...fields,
})

const JANUARY = period('m-2024-01', '2024-01-01', { invoices: 7 })
const FEBRUARY = period('m-2024-02', '2024-02-01', { cost: 400 })
const DAY = period('d-2024-03-04', '2024-03-04', { returns: 100, invoices: 3 })

// January starts before the 15th, so it is only `partial`. The net is 1,000 + (1,000 - 100), and
// just the day lacks a cost.
it('counts what lies inside a window whole, and tells of what only reaches into it', () => {
  expect(priorWindow([JANUARY, FEBRUARY, DAY], '2024-01-15', '2024-03-31')).toEqual({
    rows: [FEBRUARY, DAY],
    net: 1_900,
    uncosted: 1,
    partial: 1,
  })
  expect(priorWindow([JANUARY, DAY], undefined, '2024-12-31').invoices).toBe(10)
})

// The day's 900 raises net to 5,900 but leaves profit at 5,000. February, known only as a total,
// turns the chart monthly.
it('lays them under the sales of the books, by month once a month is known only as a total', () => {
  const invoices = [anInvoice({ date: '2024-03-04', total: 5_000 })]
  const daily = seriesWithPrior(invoices, [DAY], '2024-03-01', '2024-03-31')
  expect(daily).toMatchObject({ bucket: 'day', added: 900 })
  expect(daily.points[3]).toMatchObject({ date: '2024-03-04', net: 5_900, profit: 5_000 })

  const monthly = seriesWithPrior(invoices, [FEBRUARY, DAY], '2024-02-01', '2024-03-31')
  expect(monthly).toMatchObject({
    bucket: 'month',
    added: 1_900,
    points: [{ net: 1_000 }, { net: 5_900 }],
  })
})
