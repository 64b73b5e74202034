import { custodyFigures } from '@/core/projects/site/custody'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { demoLedger } from '@/features/demo/demoLedger'
import { d } from '@/features/demo/toolbox/amounts'
import { dayFrom } from '@/features/demo/toolbox/dayFrom'
import { contractingDemo } from './contracting'
import { contractingBook } from './contractingBook'
import { clientsOn, projectsOn, subcontractsOn, suppliersOn } from './contracts'

const today = isoDay()
const day = dayFrom(today)

function bookWith(advance: number) {
  const [customers, suppliers] = [clientsOn(day), suppliersOn(day)]
  return contractingBook({ customers, suppliers, projects: projectsOn(customers, day) }, d(advance))
}

it('takes back no more of an advance than is left of it', () => {
  const book = bookWith(500)
  const work = [{ name: 'بناء', qty: 1, unitPrice: d(4000) }]
  const claims = ['a', 'b', 'c'].map((id, place) => book.claim(id, place + 1, today, today, work))
  expect(claims.map(({ total }) => total)).toEqual([d(3800), d(3800), d(3800)])

  const held = (kind: string) =>
    book.written.projectHolds.filter((hold) => hold.kind === kind).map(({ amount }) => amount)
  expect([held('retention'), held('recovery')]).toEqual([
    [d(200), d(200), d(200)],
    [d(400), d(100)],
  ])
  const { payments, entries } = book.written
  expect([sumOf(payments, ({ amount }) => amount), sumOf(entries, ({ amount }) => amount)]).toEqual([
    d(500),
    d(500),
  ])
})

it('holds nothing back from a subcontractor without such terms', () => {
  const book = bookWith(0)
  const [electric, sealing] = subcontractsOn(suppliersOn(day), day)
  if (!electric || !sealing) throw new Error('two subcontracts were expected')
  book.subClaim('plain', sealing, today, 1000, 0)
  expect(book.written.projectHolds).toEqual([])
  book.subClaim('held', electric, today, 1000, d(30))
  expect(book.written.projectHolds).toMatchObject([
    { id: 'retention_held', amount: d(50) },
    { id: 'recovery_held', amount: d(30) },
  ])
  expect(book.written.entries.map(({ amount }) => amount)).toEqual([d(1000), d(950)])
})

it('has custodies that add up, and area claims that follow on each other', () => {
  const { staffCustodies = [], invoices = [], ...money } = contractingDemo(demoLedger())
  const figures = staffCustodies.map((custody) => custodyFigures(custody, money))
  expect(figures).toMatchObject([
    { fed: d(8000), spent: d(7820), returned: 0, balance: d(180) },
    { fed: d(6000), spent: d(5250), returned: d(750), balance: 0 },
  ])
  expect(invoices.find(({ id }) => id === 'inv-107')?.items[0]?.name).toContain('من 420 إلى 730 م²')
})
