/*
 * Checks when a saved document may be deleted, lose a payment or be edited, given what was built
 * on it. A sale of five sugar and two rice is the base, and `back` makes a return that points to
 * one of its lines. Refusals are Arabic sentences, so the tests look for the document number or
 * the phrase that tells one reason from another, and null means that the change may go ahead.
 */
import { packLine } from '@/core/catalogue/packs'
import { builtOnProblem, editedSaleProblem, exchangedMoneyProblem, FROM_EXCHANGE } from './builtOn'
import { anInvoice, anInvoiceLine } from './testing/fixtures'

const sugar = anInvoiceLine({ productId: 'sugar', name: 'سكر', qty: 5 })
const rice = anInvoiceLine({ productId: 'rice', name: 'أرز', qty: 2 })
const sale = anInvoice({ id: 'sale', items: [sugar, rice], customerId: 'salem' })
/**
 * `sourceId` and `sourceLine` tie the goods to a line of the sale, and what came back is added up
 * by that pair.
 */
const back = (qty: number, line = 0) =>
  anInvoice({
    id: 'back',
    number: 'R-2',
    type: 'return',
    items: [{ ...(sale.items[line] ?? sugar), qty, sourceId: 'sale', sourceLine: line }],
  })

it('names the return that a sale is built upon, unless it goes as well', () => {
  expect(builtOnProblem([sale, back(1)], 'sale')).toContain('R-2')
  expect(builtOnProblem([sale, back(1)], 'sale', (id) => id === 'back')).toBeNull()
  expect(builtOnProblem([sale], 'sale')).toBeNull()
})

// The id alone links the two here: `back-sale` is the sale that the return `back` has paid for.
// The return has to wait for it, while the sale itself may go first.
it('names the goods that a return has paid for in an exchange', () => {
  const taken = anInvoice({ id: 'back-sale', number: '9' })
  expect(builtOnProblem([sale, back(1), taken], 'back')).toContain('9')
  expect(builtOnProblem([sale, back(1), taken], 'back-sale')).toBeNull()
})

// `quote-sale` has the same form of id as an exchange. It is not taken for one, because `quote` is
// no return and the sale lacks the source `FROM_EXCHANGE`.
it('lets a quote go that became a sale', () => {
  const documents = [anInvoice({ id: 'quote', type: 'quote' }), anInvoice({ id: 'quote-sale' })]
  expect(builtOnProblem(documents, 'quote')).toBeNull()
  expect(exchangedMoneyProblem(documents, { id: 'quote-sale-first', invoiceId: 'quote-sale' })).toBeNull()
})

// Only the first payment of the new sale stands for returned goods. A later one,
// `back-sale-paid-1`, is real money and may go.
it('keeps both payments of an exchange, for which no money moved', () => {
  const taken = anInvoice({ id: 'back-sale', number: '9', source: FROM_EXCHANGE })
  const documents = [sale, back(1), taken]
  const problem = (id: string, invoiceId: string) => exchangedMoneyProblem(documents, { id, invoiceId })
  expect(problem('back-first', 'back')).toContain('9')
  expect(problem('back-sale-first', 'back-sale')).toContain('R-2')
  expect(problem('back-sale-paid-1', 'back-sale')).toBeNull()
  expect(problem('sale-first', 'sale')).toBeNull()
})

// Lines are compared by position, so dropping the sugar puts rice in its place and is refused. The
// first sack case fails although 250 is more than 3: the price per sack equals the old price per
// kilo, which marks a mistyped unit, and the return was counted in the old one. At five times the
// price for a sack of five, the goods are the same.
it.each([
  {
    edit: 'down to what came back',
    documents: [sale, back(3)],
    items: [{ ...sugar, qty: 3 }, rice],
    ok: true,
  },
  {
    edit: 'below what came back',
    documents: [sale, back(3)],
    items: [{ ...sugar, qty: 2 }, rice],
    ok: false,
  },
  { edit: 'without the line that came back', documents: [sale, back(3)], items: [rice], ok: false },
  { edit: 'of another line', documents: [sale, back(3)], items: [sugar], ok: true },
  { edit: 'of a sale without returns', documents: [sale], items: [rice], ok: true },
  {
    edit: 'to as many sacks, of which some came back as kilos',
    documents: [sale, back(3)],
    items: [{ ...sugar, ...packLine({ unit: 'كيس', per: 50 }, 5, sugar.unitPrice) }, rice],
    ok: false,
  },
  {
    edit: 'to the same goods by the sack',
    documents: [sale, back(3)],
    items: [{ ...sugar, ...packLine({ unit: 'كيس', per: 5 }, 1, 5 * sugar.unitPrice) }, rice],
    ok: true,
  },
])('lets a sale be edited $edit: $ok', ({ documents, items, ok }) => {
  expect(editedSaleProblem(sale, { ...sale, items }, documents) === null).toBe(ok)
})

// Sugar came back as 2 + 1 = 3, so it cannot go down to 1. R-7 holds only rice and must not be
// named.
it('names all returns of a line that is lowered below them', () => {
  const [first, second] = [back(2), { ...back(1), id: 'later', number: 'R-9' }]
  const others = {
    ...back(1),
    id: 'rice',
    number: 'R-7',
    items: [{ ...rice, sourceId: 'sale', sourceLine: 1 }],
  }
  const problem = editedSaleProblem(sale, { ...sale, items: [{ ...sugar, qty: 1 }, rice] }, [
    sale,
    first,
    others,
    second,
  ])
  expect(problem).toContain('3 في المرتجعين R-2 وR-9، فلا')
})

// A can is 1/24 of the unit in stock, which binary fractions cannot hold exactly. Quantities are
// therefore turned into cans and rounded before they are compared, or the very count that came
// back might be refused.
it.each([1, 7, 13])('lets a sale be edited down to the %s cans that came back, and names them', (count) => {
  const can = { unit: 'حبة', per: 1 / 24 }
  const sold = { ...sugar, ...packLine(can, 20, 1_000) }
  const items = [{ ...sold, ...packLine(can, count, 1_000), sourceId: 'sale', sourceLine: 0 }]
  const documents = [{ ...sale, items: [sold] }, anInvoice({ type: 'return', items })]
  // The customer has to be repeated, as a change of customer is looked at before the lines.
  const problem = (cans: number) =>
    editedSaleProblem(
      { ...sale, items: [sold] },
      { items: [{ ...sold, ...packLine(can, cans, 1_000) }], customerId: 'salem' },
      documents,
    )
  expect(problem(count)).toBeNull()
  expect(problem(count - 1)).toContain(`رجع من «سكر» ${count} حبة في`)
})

// With nothing left on any line, even an unchanged sale is refused. For a new customer, a return
// is reported before a project claim, and without either he may be changed.
it('keeps a voided sale as it is, and the customer of whatever hangs on him', () => {
  const whole = anInvoice({
    id: 'void',
    type: 'return',
    items: sale.items.map((line, sourceLine) => ({ ...line, sourceId: 'sale', sourceLine })),
  })
  expect(editedSaleProblem(sale, sale, [sale, whole])).toContain('كلها')
  const ofAli = { ...sale, customerId: 'ali' }
  expect(editedSaleProblem(sale, ofAli, [sale], true)).toContain('مستخلص مشروع')
  expect(editedSaleProblem(sale, ofAli, [sale, back(1)])).toContain(
    '(R-2)، فلا يتغيّر زبونها. احذف المرتجع أولًا',
  )
  expect(editedSaleProblem(sale, ofAli, [sale])).toBeNull()
})
