/*
 * Checks `depositFigures` against small sets of transfers, payments and invoices, first with a
 * record behind each move and then with some of them gone.
 */
import { aTransfer } from '@/core/money/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { depositFigures } from './leaseDeposits'

/**
 * No record below has the amount 1, so a figure taken from a move's claim would show at once.
 */
const claimed = { amount: 1, date: '2024-05-07' }
const deposits = {
  received: { ...claimed, kind: 'in', transferId: 'in' },
  returned: { ...claimed, kind: 'out', transferId: 'out' },
  rent: { ...claimed, kind: 'rent', paymentIds: ['rent', 'deleted'] },
  damages: { ...claimed, kind: 'kept', invoiceId: 'damages', paymentIds: ['damages'] },
} as const

const transfers = [aTransfer({ id: 'in', amount: 1_000 }), aTransfer({ id: 'out', amount: 100 })]
const payments = [aPayment({ id: 'rent', amount: 300 }), aPayment({ id: 'damages', amount: 50 })]

it('counts the money records, not what the moves claim', () => {
  const figures = depositFigures(
    { deposits },
    { transfers, payments, invoices: [anInvoice({ id: 'damages' })] },
  )
  // One payment that exists is enough for the rent move: `deleted` adds nothing to the 300. Held
  // is 1,000 - 100 - 300 - 50 = 550.
  expect(figures).toEqual({
    received: 1_000,
    returned: 100,
    toRent: 300,
    kept: 50,
    held: 550,
    incomplete: [],
  })
})

it('lists the moves whose record is gone, and counts them nowhere', () => {
  const { held, incomplete } = depositFigures(
    { deposits },
    { transfers: transfers.slice(0, 1), payments: payments.slice(1) },
  )
  expect(held).toBe(1_000)
  // The damages payment is still there, but without its sale the move counts as incomplete.
  expect(incomplete.map(({ id }) => id)).toEqual(['returned', 'rent', 'damages'])
})
