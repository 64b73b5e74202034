import { saveProduct } from '@/books/catalogue/saveProduct'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { lineQtyText, packLine, packsIn } from '@/core/catalogue/packs'
import { accountBalanceOf } from '@/core/parties/remaining'
import { mostSteps, NO_PICK, pickedGoods, returnedPack, typedPick } from '@/core/sales/returnPicks'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { useReturnable } from '@/store/views/returns'
import { createCustomerReturn } from './customerReturn'
import { saveInvoice } from './saveInvoice'
import { anInvoiceInput } from './testing/fixtures'

const customerId = 'customer-1'

/** Of what he may bring back by now. */
async function bringBack(count: number, loose: boolean): Promise<void> {
  const [offer] = useReturnable.read(customerId, undefined) ?? []
  if (!offer) throw new Error('Nothing is left to return.')
  const pick = typedPick({ qty: 0, units: [], loose }, count, offer)
  const { allocations } = pickedGoods([offer], new Map([[offer.group.key, pick]]))
  await createCustomerReturn({ customerId, customerName: 'سالم' }, { allocations })
}

it('takes back single pieces of cartons that were sold before pieces were counted', async () => {
  await openTestBusiness({
    catalog: [aProduct({ name: 'أرز', unit: 'كرتون', stock: 20, costPrice: 120_000 })],
  })
  const items = [anInvoiceLine({ productId: 'product', unit: 'كرتون', qty: 4, unitPrice: 200_000 })]
  await saveInvoice(anInvoiceInput({ id: 'sale', customerId, items, paymentType: 'credit' }))
  await saveProduct({ id: 'product', name: 'أرز', unit: 'قطعة' }, undefined, { unitsInOne: 12 })

  const [offer] = useReturnable.read(customerId, undefined) ?? []
  expect(offer?.group).toMatchObject({ unit: 'قطعة', remaining: 48 })
  expect(offer && returnedPack(offer)).toEqual({ unit: 'كرتون', per: 12 })

  const steps = [
    { count: 5, loose: true, stock: 197, owed: 716_667 },
    { count: 1, loose: false, stock: 209, owed: 516_667 },
    { count: 7, loose: true, stock: 216, owed: 400_000 },
    { count: 1, loose: true, stock: 217, owed: 383_333 },
    { count: 23, loose: true, stock: 240, owed: 0 },
  ]
  for (const { count, loose, stock, owed } of steps) {
    await bringBack(count, loose)
    expect([productNow('product')?.stock, accountBalanceOf(getData(), customerId)]).toEqual([stock, owed])
    await expectStockToHold()
  }
  expect(useReturnable.read(customerId, undefined)).toEqual([])
  const returned = getData().invoices?.flatMap(({ type, items }) => (type === 'return' ? items : []))
  expect(returned?.map(lineQtyText).sort()).toEqual(['1 قطعة', '1 كرتون', '23 قطعة', '5 قطعة', '7 قطعة'])
})

it.each([5, 24, 144])('takes back cans that were sold out of cartons of %s', async (held) => {
  const cans = packLine({ unit: 'حبة', per: 1 / held }, 5, 1_000)
  await openTestBusiness({
    catalog: [aProduct({ name: 'كولا', unit: 'كرتونة', stock: 20, costPrice: 12_000 })],
  })
  const items = [anInvoiceLine({ productId: 'product', ...cans })]
  await saveInvoice(anInvoiceInput({ id: 'sale', customerId, items, paymentType: 'credit' }))

  const left = () => {
    const [offer] = useReturnable.read(customerId, undefined) ?? []
    const { unit, per } = (offer && returnedPack(offer)) ?? { unit: offer?.group.unit, per: 1 }
    return offer && [`${packsIn(offer.group.remaining, per)} ${unit}`, mostSteps(NO_PICK, offer)]
  }
  expect(left()).toEqual(['5 حبة', 5])
  await bringBack(2, false)
  expect([...(left() ?? []), accountBalanceOf(getData(), customerId)]).toEqual(['3 حبة', 3, 3_000])
  await saveProduct({ id: 'product', name: 'كولا', unit: 'حبة' }, undefined, { unitsInOne: held })
  expect(left()).toEqual(['3 حبة', 3])
  await bringBack(1, false)
  expect([...(left() ?? []), accountBalanceOf(getData(), customerId)]).toEqual(['2 حبة', 2, 2_000])
  await bringBack(2, false)
  expect([left(), accountBalanceOf(getData(), customerId)]).toEqual([undefined, 0])
  const returned = getData().invoices?.flatMap(({ type, items }) => (type === 'return' ? items : []))
  expect(returned?.map(lineQtyText).sort()).toEqual(['1 حبة', '2 حبة', '2 حبة'])
  expect(productNow('product')?.stock).toBeCloseTo(20 * held, 2)
})
