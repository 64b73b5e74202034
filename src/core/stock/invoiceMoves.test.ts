/*
 * Runs a table of documents through `invoiceMoves` and compares the full list of planned moves,
 * order included. Each row gives only what sets its moves apart; the shared test body fills in the
 * product, reason, date and invoice id.
 */
import type { DocumentType, InvoiceLine } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { invoiceMoves } from './invoiceMoves'

/**
 * The cost is set even for sales, so a sale move that carried `unitCost` would fail the
 * comparison.
 */
const rice = (fields: Partial<InvoiceLine> = {}) =>
  anInvoiceLine({ productId: 'rice', qty: 3, costAtSale: 900, ...fields })

/**
 * Having a recipe, a dish moves no stock of its own, only 2 × 0.1 = 0.2 of rice.
 */
const dish = (name: string, cost: number, fields: Partial<InvoiceLine> = {}) =>
  anInvoiceLine({
    productId: name,
    name,
    qty: 2,
    recipe: { uses: [{ productId: 'rice', qty: 0.1, cost }], absorbed: 0 },
    ...fields,
  })

type Case = { what: string; type: DocumentType; items: InvoiceLine[]; moves: object[] }

// Three sold dishes make one move of 3 × 0.2 = 0.6 despite costs of 900 and 950, because only
// returns are grouped by cost.
it.each<Case>([
  { what: 'a sale, without a cost', type: 'sale', items: [rice()], moves: [{ qty: -3 }] },
  { what: 'a return, at its cost', type: 'return', items: [rice()], moves: [{ qty: 3, unitCost: 900 }] },
  { what: 'a quote', type: 'quote', items: [rice()], moves: [] },
  {
    what: 'free text and untracked goods',
    type: 'sale',
    items: [anInvoiceLine(), rice({ productId: 'service' })],
    moves: [],
  },
  {
    what: 'a line that its batches cover in part',
    type: 'sale',
    items: [rice({ batches: [{ batchId: 'may', qty: 1 }] })],
    moves: [{ qty: -1, batchId: 'may' }, { qty: -2 }],
  },
  {
    what: 'dishes that share an ingredient',
    type: 'sale',
    items: [dish('كبسة', 900), dish('مبكبكة', 950), dish('كبسة', 900)],
    moves: [{ qty: -0.6, note: 'مكوّن في: كبسة، مبكبكة' }],
  },
  {
    what: 'returned dishes whose ingredient had two costs',
    type: 'return',
    items: [dish('كبسة', 900), dish('مبكبكة', 950)],
    moves: [
      { qty: 0.2, unitCost: 900, note: 'مكوّن في: كبسة' },
      { qty: 0.2, unitCost: 950, note: 'مكوّن في: مبكبكة' },
    ],
  },
  {
    what: 'returned goods that are not restocked',
    type: 'return',
    items: [rice({ restock: false }), dish('كبسة', 900, { restock: false })],
    moves: [],
  },
])('moves the stock of $what', ({ type, items, moves }) => {
  // Only 'service' counts as untracked, so every expected move is of rice.
  const invoice = anInvoice({ type, items })
  expect(invoiceMoves(invoice, (id) => id !== 'service')).toEqual(
    moves.map((move) => ({
      productId: 'rice',
      reason: type,
      date: invoice.date,
      invoiceId: invoice.id,
      ...move,
    })),
  )
})
