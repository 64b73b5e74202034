/*
 * Checks the bar that writes off all expired goods against a real test business. The first test
 * presses through the question and compares its amount, and that of each row, with the loss in the
 * journal. The second makes sure that numbered devices stay out of the question and that the note
 * about them remains.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { formatMoney } from '@/core/values/money'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { useExpiringBatches } from '@/store/views/batches'
import { WriteOffAll } from './WriteOffAll'

it('names with each row, and with the question, the very loss that the books then have', async () => {
  const expired = { expiresAt: '2024-06-01', opening: 2 }
  // One batch has a unit cost of 9,000 and the other none, yet both are expected at the product's
  // cost: 2 pieces at 2,053 make 4,106 each, and 8,212 together.
  await openTestBusiness({
    settings: { decimals: 2, businessType: 'grocery' },
    catalog: [aProduct({ stock: 10, costPrice: 2_053, costAnchor: { qty: 10, cost: 2_053 } })],
    batches: [aBatch({ ...expired, id: 'dear', unitCost: 9_000 }), aBatch({ ...expired, id: 'unpriced' })],
  })
  // Builds the journal anew at each call, so it has to be called after the write to see the loss.
  const lost = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss) ?? 0
  const onDone = jest.fn()
  // Read before the write-off, so the values compared below are the ones the user saw when asked.
  const rows = useExpiringBatches.read() ?? []
  render(<WriteOffAll rows={rows} onDone={onDone} />)
  fireEvent.press(screen.getByRole('button', { name: 'إتلاف كل المنتهي' }))

  const [question] = openAlerts()
  // The answer starts a write that ends later. Without waiting for it, the checks would run before
  // the books have changed.
  await act(async () => {
    question?.answer(question.buttons.find(({ style }) => style === 'destructive'))
    await writesAnswered()
  })
  expect(onDone).toHaveBeenCalledTimes(1)
  expect(lost()).toBe(8_212)
  expect(rows.map(({ value }) => value)).toEqual([4_106, 4_106])
  expect(question?.message).toContain(` بقيمة ${formatMoney(lost(), 2)} `)
})

it('leaves numbered devices out of the question, and says so for as long as some have expired', async () => {
  const expired = { expiresAt: '2024-06-01', opening: 2 }
  // Both products have an expired batch, but only one of them can be written off in bulk, so the
  // question must speak of a single product.
  await openTestBusiness({
    settings: { modules: ['batches', 'serials'] },
    catalog: [aProduct({ stock: 2 }), aProduct({ id: 'phone', stock: 2, serialized: true })],
    batches: [aBatch(expired), aBatch({ ...expired, id: 'phones', productId: 'phone' })],
  })
  const rows = useExpiringBatches.read() ?? []
  const note = /^ما له أرقام تسلسلية لا يُتلف مع غيره/
  const { rerender } = render(<WriteOffAll rows={rows} onDone={jest.fn()} />)
  expect(screen.getByText(note)).toBeOnTheScreen()
  fireEvent.press(screen.getByRole('button', { name: 'إتلاف كل المنتهي' }))
  expect(openAlerts().at(-1)?.message).toContain('من صنف واحد ')

  // With nothing but numbered devices left, the button goes and the note stays.
  rerender(<WriteOffAll rows={rows.filter(({ product }) => product.serialized)} onDone={jest.fn()} />)
  expect(screen.getByText(note)).toBeOnTheScreen()
  expect(screen.queryByRole('button')).toBeNull()
})
