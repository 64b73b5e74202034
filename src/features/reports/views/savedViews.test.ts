/*
 * Checks the life of a view from building through saving and rerunning to rebuilding, and then the
 * list of views told to the model. The tests share one spec and one report context whose current
 * month is May 2024. Later contexts in June show which parts follow the calendar and which stay
 * put.
 */
import { aReportContext, reportOf } from '@/features/reports/testing/shop'
import type { CustomView } from './customView'
import {
  buildView,
  rebuildReport,
  runSavedView,
  type SavedView,
  savedSpecOf,
  viewFacts,
  viewId,
} from './savedViews'

/**
 * The second measure depends on the first and on the input, so changing raise must show in the
 * result.
 */
const spec = {
  title: 'مبيعاتي',
  dataset: 'sales_lines',
  period: 'this_month',
  measures: [
    { id: 'sales', agg: 'sum', field: 'line_total' },
    { id: 'more', agg: 'formula', formula: 'sales * raise' },
  ],
  inputs: [{ id: 'raise', value: 2 }],
}

const aSavedView = (fields: Partial<SavedView> = {}): SavedView => ({
  id: 'v1ab2c',
  title: 'مبيعات الشهر',
  spec,
  ...fields,
})

const context = aReportContext()

/**
 * Throws on a refusal, so a test that expects a view fails with the reason instead of a missing
 * property.
 */
const taken = (given: object, views = [aSavedView()]) => {
  const result = runSavedView(given, { ...context, views })
  if ('error' in result) throw new Error(result.reason)
  return result
}

it('gives a new view an id, and says which one it replaces', () => {
  // Use is matched by exact case, so "ANSWER" falls back to show. The id to replace is trimmed.
  expect(buildView({ ...spec, use: 'ANSWER', replaces_view_id: ' v00001 ' }, context)).toMatchObject({
    view: { id: expect.stringMatching(/^v[a-z0-9]{5}$/), title: 'مبيعاتي' },
    use: 'show',
    replaces: 'v00001',
  })
  expect(buildView({ ...spec, replaces_view_id: ' ' }, context)).not.toHaveProperty('replaces')
  // Short fractions are padded: 0 leaves no digits and gives "00000", and 0.5 is "0.i" in base 36,
  // which gives "i0000".
  expect([viewId(0), viewId(0.5)]).toEqual(['v00000', 'vi0000'])
})

it('takes a saved view again, over other days if asked', () => {
  expect(taken({ id: ' v1ab2c ' }).view).toMatchObject({
    id: 'v1ab2c',
    title: 'مبيعات الشهر',
    period: 'مايو 2024',
  })
  expect(taken({ id: 'v1ab2c', period: 'last_month' }).view.period).toBe('أبريل 2024')
  expect(runSavedView({ id: 'x' }, { ...context, views: [aSavedView()] })).toEqual({
    error: 'not_found',
    reason: 'No saved view has the id "x". The saved views: v1ab2c=مبيعات الشهر.',
  })
})

it('keeps the calendar and what the user turned', () => {
  const { view } = taken({ id: 'v1ab2c' })
  const turned: CustomView = { ...view, inputs: view.inputs?.map((input) => ({ ...input, value: 3 })) }
  // The turned value 3 must win over the 2 in the stored spec, while this_month stays a named
  // period.
  expect(savedSpecOf(turned)).toMatchObject({
    period: 'this_month',
    from: null,
    to: null,
    inputs: [{ value: 3 }],
  })
  expect(savedSpecOf(reportOf('sales').view)).toBeNull()

  const later = aReportContext({ today: '2024-06-20' })
  // Rebuilt in June, the view still covers May, and the turned input holds: 49 * 3 = 147.
  expect(rebuildReport(turned, later)).toMatchObject({
    view: { id: 'v1ab2c', period: 'مايو 2024', headline: [{ value: '49' }, { value: '147' }] },
  })
})

it('builds a fixed report once more for the same days', () => {
  const later = aReportContext({ today: '2024-06-20' })
  const { view } = reportOf('sales')
  expect(rebuildReport(view, later)).toMatchObject({ view: { period: 'مايو 2024', headline: view.headline } })
  expect(rebuildReport({ ...view, args: undefined }, later)).toEqual({ error: 'not_rebuildable' })
})

// With 12 shared views, 10 are told and the person's own get the remaining 10 of 20. With 3 own
// views the unused places stay empty.
it.each([
  { own: 25, shared: 0, told: [20, 0] },
  { own: 25, shared: 12, told: [10, 10] },
  { own: 3, shared: 12, told: [3, 10] },
])('tells the model of $told among $own own views and $shared of everybody', ({ own, shared, told }) => {
  const views = [
    ...Array.from({ length: own }, (_, at) => aSavedView({ id: `v${at}`, usedAt: at })),
    ...Array.from({ length: shared }, (_, at) => aSavedView({ id: `p${at}`, shared: true, description: '' })),
  ]
  const facts = viewFacts(views)
  expect([facts.filter((fact) => !fact.shared).length, facts.filter((fact) => fact.shared).length]).toEqual(
    told,
  )
  // usedAt grows with the index, so the last own view made is the latest used and comes first.
  expect(facts[0]?.id).toBe(`v${own - 1}`)
  expect(facts.at(-1)).not.toHaveProperty('about')
})
