/** The browser's half of the views benchmark: the home's views and 200 invoices, drawn by React as plain elements. */
import { memo } from 'react'
import { createRoot } from 'react-dom/client'

import type { DerivedInvoice } from '@/core/sales/paymentState'
import { formatMoney } from '@/core/values/money'
import { useInvoices } from '@/store/views/invoices'
import { median } from '../measure'
import { bigBook } from './bigBook'
import { type Ask, HOME, nextSale, openBooks } from './viewWork'

export type PageTimes = { readonly firstMs: number; readonly changeMs: number; readonly slowestMs: number }

const ROUNDS = 21

/**
 * Calls the view directly, so it may only be used while a component renders, as with any hook.
 */
const asHook: Ask = (view, ...args) => view(...args)

/**
 * Each entry of HOME gets a component of its own, which keeps its hooks apart from those of the
 * others. An array of 8 is drawn as 8, an object as its type, so hardly any of the time goes into
 * drawing.
 */
function Figure({ of }: { of: (ask: Ask) => unknown }) {
  const figure = of(asHook)
  return <p>{Array.isArray(figure) ? figure.length : typeof figure}</p>
}

/**
 * `memo` skips a row as long as its invoice is the same object. The id is what `measurePage` looks
 * for after a sale.
 */
const Row = memo(({ invoice }: { invoice: DerivedInvoice }) => (
  <li id={invoice.number}>
    {invoice.number} {invoice.customerName} {formatMoney(invoice.remaining)}
  </li>
))

function Page() {
  return (
    <>
      {Object.entries(HOME).map(([name, of]) => (
        <Figure key={name} of={of} />
      ))}
      <ul>
        {useInvoices()?.map((invoice) => (
          <Row key={invoice.id} invoice={invoice} />
        ))}
      </ul>
    </>
  )
}

/** Ends after the frame has been painted, not when it begins. */
const nextPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))

/**
 * The selector must match nothing before `act`, or the wait would end at once and time only a
 * paint.
 */
async function timeUntilPainted(selector: string, act: () => void): Promise<number> {
  const start = performance.now()
  act()
  while (!document.querySelector(selector)) await new Promise((resolve) => setTimeout(resolve))
  await nextPaint()
  return performance.now() - start
}

export async function measurePage(records: number): Promise<PageTimes> {
  openBooks(bigBook(records))
  const root = createRoot(document.body.appendChild(document.createElement('main')))
  const firstMs = await timeUntilPainted('li', () => root.render(<Page />))

  const times: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    // The sale is prepared outside the timed part, which covers just publishing and drawing. Its
    // number is new in each round, so an earlier row cannot match.
    const { number, publish } = nextSale()
    times.push(await timeUntilPainted(`#${number}`, publish))
  }
  return { firstMs, changeMs: median(times), slowestMs: Math.max(...times) }
}
