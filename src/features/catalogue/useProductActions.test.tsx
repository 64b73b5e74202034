/*
 * Checks which actions a product's row offers to whom, and how its preview sums the product up.
 * The first table opens a business, changes who is acting and only then renders the hook, since
 * the hook reads its rights from the store. The other tests call productPreview directly, without
 * rendering.
 */
import { renderHook } from '@testing-library/react-native'

import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { productPreview, useProductActions } from './useProductActions'

/**
 * The keys are the names in the table's who column. Each entry acts on the business that is
 * already open, so it must run after openTestBusiness.
 */
const become = {
  'the owner': async () => {},
  'a storekeeper': () => continueAs('cashier', { grants: { manageCatalogue: true, deleteDocuments: false } }),
  'an owner who views as another': async () => startViewAs(aMembership({ role: 'manager' })),
}

it.each([
  { who: 'the owner', fields: {}, menu: 'edit write-off delete', trailing: 'delete write-off' },
  { who: 'the owner', fields: { trackStock: false }, menu: 'edit delete', trailing: 'delete' },
  { who: 'a storekeeper', fields: {}, menu: 'edit write-off', trailing: 'write-off' },
  { who: 'an owner who views as another', fields: {}, menu: '', trailing: '' },
] as const)('offers $who: $menu', async ({ who, fields, menu, trailing }) => {
  await openTestBusiness()
  await become[who]()
  const { result, unmount } = renderHook(() =>
    useProductActions({ onWriteOff: jest.fn(), onDelete: jest.fn() }),
  )
  const record = result.current(aProduct(fields))
  unmount()
  // An empty list joins to an empty string, which is what the table expects of someone who is
  // offered nothing, while an absent list would give undefined and fail.
  const keysOf = (actions: typeof record.menu) => actions?.map(({ key }) => key).join(' ')
  expect([keysOf(record.menu), keysOf(record.trailing)]).toEqual([menu, trailing])
  expect(record.href).toEqual({ pathname: '/product/[id]', params: { id: 'product' } })
})

it('sums up a product that is yet to be made with what its recipe costs', async () => {
  // The flour has to be in the open catalogue, where the recipe's cost is looked up. Two units at
  // 500 make 1000, which three decimals show as 1. The bread's own costPrice of 0 plays no part.
  await openTestBusiness({ catalog: [aProduct({ id: 'flour', costPrice: 500 })] })
  const bread = aProduct({ id: 'bread', costPrice: 0, stock: 0, recipe: aRecipe({ flour: 2 }) })
  const { facts } = productPreview(bread, { ...settings, seeCost: true })
  expect(facts?.at(-1)?.value).toBe('1 د.ل')
})

/**
 * Without seeCost the stock is the only fact, so the table below can compare the whole list with
 * one value.
 */
const settings = { category: undefined, seeCost: false, decimals: 3, symbol: 'د.ل' }

it.each([
  { why: 'sold beyond its stock', fields: { stock: -2, unit: 'كيس' }, value: '-2 كيس', status: 'نفد' },
  { why: 'at its own level', fields: { stock: 3, lowStockAt: 3 }, value: '3', status: 'قارب على النفاد' },
  { why: 'with one left and no level', fields: { stock: 1 }, value: '1' },
  {
    why: 'that is not counted',
    fields: { trackStock: false, stock: 0, lowStockAt: 5 },
    value: 'لا تُتبع كميته',
  },
])('sums up a product $why', ({ fields, value, status }) => {
  const { facts, status: shown, kicker } = productPreview(aProduct(fields), settings)
  expect(facts?.map((fact) => fact.value)).toEqual([value])
  expect([kicker, shown?.text]).toEqual(['صنف', status])
})
