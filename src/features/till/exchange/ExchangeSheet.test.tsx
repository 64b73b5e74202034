import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { ExchangeSheet, type TillExchange } from './ExchangeSheet'

const press = (name: RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))
const flip = (name: string) => fireEventAsync.press(screen.getByRole('switch', { name }))

const shirt = { productId: 'shirt', name: 'قميص', qty: 1, unitPrice: 10_000 }

/** Brings a shirt of 10 back, and takes something else. */
async function exchange(price: number, { customerId, paid }: { customerId?: string; paid: number }) {
  const onConfirm = jest.fn((_exchange: TillExchange) => Promise.resolve())
  const onClose = jest.fn()
  const sale = anInvoice({
    date: isoDay(),
    createdAt: isoTime(),
    items: [shirt],
    customerId,
    customerName: '',
  })
  await renderAsync(
    <ExchangeSheet
      visible
      round={1}
      invoices={[sale]}
      payments={[aPayment({ amount: paid })]}
      catalog={[
        aProduct({ id: 'shirt', name: 'قميص', salePrice: 10_000 }),
        aProduct({ id: 'coat', name: 'معطف', salePrice: price }),
      ]}
      styles={[]}
      pricer={({ salePrice }) => ({ price: salePrice, listPrice: salePrice })}
      methods={[{ id: 'card', label: 'بطاقة' }]}
      decimals={3}
      taxRate={0}
      onClose={onClose}
      onConfirm={onConfirm}
    />,
  )
  await press(/^قميص/)
  expect(screen.queryByRole('button', { name: /^قميص/ })).toBeNull()
  await press(/^معطف/)
  return { onConfirm, onClose }
}

it('takes a dearer piece for the difference, by the method that is chosen', async () => {
  const { onConfirm, onClose } = await exchange(12_000, { paid: 10_000 })
  expect(screen.getByText('يدفع الزبون الفرق 2')).toBeTruthy()
  expect(screen.queryByRole('switch')).toBeNull()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall).toMatchObject([
    { saleId: 'invoice-1', qty: 1, price: 12_000, method: 'card' },
  ])
  expect(onClose).toHaveBeenCalled()
})

it('leaves what is due on the account of a customer, who has then no method to choose', async () => {
  const { onConfirm } = await exchange(12_000, { customerId: 'customer-1', paid: 0 })
  expect(screen.getByText('يدفع الزبون الآن 12، ويُقيَّد 10 لحسابه')).toBeTruthy()
  await flip('على حساب الزبون')
  expect(screen.getByText('يدفع الزبون الفرق 2')).toBeTruthy()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall?.[0]).toMatchObject({ figures: { due: 12_000, refund: 0 } })
  expect(onConfirm.mock.lastCall?.[0]).not.toHaveProperty('method')
})

it('says why it failed, and lets him keep the money as credit instead', async () => {
  const { onConfirm, onClose } = await exchange(8_000, { customerId: 'customer-1', paid: 10_000 })
  onConfirm.mockRejectedValueOnce(new Error('لم يُعتمد ردّ الفرق.'))
  await press(/^أكّد/)
  expect(screen.getByText('لم يُعتمد ردّ الفرق.')).toBeTruthy()
  expect(onClose).not.toHaveBeenCalled()

  await flip('اترك الفرق رصيدًا للزبون')
  expect(screen.getByText('يبقى للزبون رصيد 2')).toBeTruthy()
  expect(screen.getByRole('switch')).toBeTruthy()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall).toMatchObject([
    { keepCredit: true, figures: { handBack: 0, credit: 2_000 } },
  ])
})
