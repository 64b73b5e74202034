/*
 * Checks how a finished report differs from what its builder gave: which rows survive the cut,
 * which notes, figures and links are dropped, and what the digest says about rows it leaves out.
 * The kits come from a shared test shop, and the same sections are finished once with the limit
 * and once in full.
 */
import { capabilitiesOf } from '@/core/team/capabilities'
import { finish } from './finish'
import { col, row } from './kit'
import { aKit } from './testing/shop'

describe('finish', () => {
  // Each cell holds its own index, which shows whether the head or the tail of a table was kept.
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
    // The budget is 200 rows for all sections together. The first table takes 150, the second gets
    // its last 50, starting at 100, and the third keeps only its total. The empty section without
    // a total is gone.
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
    // NaN is dropped, and negative zero has to arrive as plain zero, as `toEqual` tells the two
    // apart. Columns without rows are left out as well.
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
    // The kit's default limit is 8, so 4 of the 12 rows are reported as left out.
    const digested = { columns: ['n'], rows: Array.from({ length: 12 }, (_, at) => [at]) }
    const { digest } = finish(aKit(), { title: 'تقرير', sections: [] }, digested)
    expect([digest.rows?.length, digest.more]).toEqual([8, 4])
  })
})
