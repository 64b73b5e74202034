/*
 * Checks what is stored for a dish on the menu and for the modifier groups that dishes refer to.
 * Most tests save through the operations and then read the stored rows, where a field that was
 * cleared must be gone and not merely empty. Groups are also checked for forms that were opened
 * before somebody else's change.
 */
import { aMenuEntry, aModifierGroup, aProduct } from '@/core/stock/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteMenuRow, deleteModifierGroup, saveMenuRow, saveModifierGroup, setSoldOut } from './menu'

it('marks a dish sold out for a day, and takes the mark off again', async () => {
  await openTestBusiness({ menu: [{ id: 'soup', station: 'oven' }] })
  await continueAs('cashier')
  await setSoldOut('soup', true, '2024-05-07')
  // Tea has no row on the menu yet, so the mark creates one; soup keeps its station beside the
  // mark.
  await setSoldOut('tea', true, '2024-05-07')
  expect(getData().menu).toEqual([
    { id: 'soup', station: 'oven', soldOutOn: '2024-05-07' },
    { id: 'tea', soldOutOn: '2024-05-07' },
  ])

  await setSoldOut('soup', false)
  // Taking a mark off where there is no row must not create one.
  await setSoldOut('unknown', false)
  expect(getData().menu).toEqual([
    { id: 'soup', station: 'oven' },
    { id: 'tea', soldOutOn: '2024-05-07' },
  ])
})

it('sets what is named for a dish, and keeps nothing that is blank or doubled', async () => {
  await openTestBusiness({ catalog: [aProduct({ id: 'soup' })] })
  // Of two sizes with the same product the first stays, one with a blank label is dropped, and the
  // repeated group is kept once.
  await saveMenuRow('soup', {
    sizes: [
      { label: ' كبير ', productId: 'large' },
      { label: 'أكبر', productId: 'large' },
      { label: ' ', productId: 'small' },
    ],
    groups: ['a', 'b', 'a'],
    kitchenName: ' شوربة ',
    hidden: true,
  })
  await setSoldOut('soup', true, '2024-05-07')
  expect(storedRow('menu', 'soup')).toMatchObject({
    sizes: [{ label: 'كبير', productId: 'large' }],
    groups: ['a', 'b'],
    kitchenName: 'شوربة',
    hidden: true,
    createdAt: expect.any(String),
  })

  // An empty list, a blank text, `false` and `undefined` each remove their field. Sizes and the
  // sold-out mark are not named here, so they stay.
  await saveMenuRow('soup', { groups: [], kitchenName: ' ', hidden: false, station: undefined })
  const row = storedRow('menu', 'soup')
  for (const field of ['groups', 'kitchenName', 'hidden', 'station']) expect(row).not.toHaveProperty(field)
  expect(row).toMatchObject({ soldOutOn: '2024-05-07', sizes: [{ productId: 'large' }] })

  await expect(saveMenuRow('gone', { hidden: true })).rejects.toThrow('هذا الصنف غير موجود في الأصناف.')
  await deleteMenuRow('soup')
  expect(getData().menu).toEqual([])
})

it('saves a new group once, and no form over a change that it has not seen', async () => {
  await openTestBusiness()
  const group = { name: 'الصوص', min: 0, max: 1, options: [{ id: 'hot', label: 'حار', price: 0 }] }
  // Two presses with the same new id and no `opened` leave a single group.
  await Promise.all([saveModifierGroup({ ...group, id: 'new' }), saveModifierGroup({ ...group, id: 'new' })])
  const opened = storedRow('modifierGroups', 'new')
  expect(getData().modifierGroups).toEqual([expect.objectContaining(group)])

  // `opened` is the row as the form first saw it. It still matches here, so this save passes and
  // makes that copy stale for the next one.
  await saveModifierGroup({ ...group, id: 'new', max: 2, opened })
  await expect(saveModifierGroup({ ...group, id: 'new', opened })).rejects.toThrow('تغيّر هذا المستند')
  await deleteModifierGroup('new')
  // A form that was opened before the deletion is refused too, so it cannot bring the group back.
  await expect(saveModifierGroup({ ...group, id: 'new', opened })).rejects.toThrow('تغيّر هذا المستند')
  expect(getData().modifierGroups).toEqual([])
})

it('takes a deleted group out of every dish, also of one whose product is gone', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'soup' }), aProduct({ id: 'salad' })],
    modifierGroups: [aModifierGroup({ id: 'sauce' }), aModifierGroup({ id: 'drink' })],
  })
  // Seeded directly, because `saveMenuRow` refuses a dish like `gone` that has no product.
  await seed({
    menu: [
      aMenuEntry({ id: 'gone', groups: ['sauce'] }),
      aMenuEntry({ id: 'salad', groups: ['drink'] }),
      aMenuEntry({ id: 'soup', groups: ['sauce', 'drink'] }),
    ],
  })
  await deleteModifierGroup('sauce')
  expect(getData().modifierGroups?.map(({ id }) => id)).toEqual(['drink'])
  // Its only group is taken out, so the field itself goes and no empty list is left.
  expect(storedRow('menu', 'gone')).not.toHaveProperty('groups')
  expect(storedRow('menu', 'salad')?.groups).toEqual(['drink'])
  expect(storedRow('menu', 'soup')?.groups).toEqual(['drink'])
})
