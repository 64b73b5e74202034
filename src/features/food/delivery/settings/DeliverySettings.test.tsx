/*
 * Drives the delivery settings screen as a user would, against a test business, and then reads the
 * stored settings. One test covers how typed commissions are read or refused, the other the life
 * of a zone from adding to deleting. Each press waits for its writes, so the data can be checked
 * right after it.
 */
import { act, fireEvent, renderAsync, screen } from '@testing-library/react-native'

import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { DeliverySettings } from './DeliverySettings'

/**
 * The wait belongs inside `act`, so state changes that follow a write are rendered before the next
 * step looks at the screen.
 */
const press = (name: string | RegExp) =>
  act(async () => {
    fireEvent.press(screen.getByRole('button', { name }))
    await writesAnswered()
  })
const type = (label: string, text: string) =>
  act(async () => fireEvent.changeText(screen.getByLabelText(label), text))

/**
 * The business must be open before rendering, since the modules decide which sections appear.
 */
async function openSettings(modules: readonly ('delivery' | 'deliveryApps')[]) {
  await openTestBusiness({ settings: { modules } })
  await renderAsync(<DeliverySettings />)
}

it.each([
  { typed: '١٢٫٥٪', rate: 0.125 },
  { typed: '12,5', rate: 0.125 },
  { typed: '49.99', rate: 0.4999 },
  { typed: '', rate: 0 },
  { typed: '50', rate: undefined },
  { typed: 'عشرة', rate: undefined },
])('reads a commission of "$typed" as $rate', async ({ typed, rate }) => {
  await openSettings(['deliveryApps'])
  // With only the apps module on, the section of zones must be absent.
  expect(screen.queryByText('مناطق التوصيل')).toBeNull()
  await press('أضف تطبيق توصيل')
  await type('اسم التطبيق', 'بريستو')
  await type('نسبة العمولة %', typed)
  await press('احفظ')
  const { paymentMethods, railTerms = {} } = getData().settings ?? {}
  const app = paymentMethods?.find(({ label }) => label === 'بريستو')
  // When the save is refused, no method with that label exists and the lookup ends in undefined,
  // which is the rate expected in those rows.
  expect(railTerms[app?.id ?? '']?.rate).toBe(rate)
  if (rate === undefined) expect(screen.getByText('نسبة العمولة بين 0 و50%.')).toBeTruthy()
})

it('adds a zone, changes it in its place, and deletes it', async () => {
  await openSettings(['delivery'])
  const zones = () => getData().settings?.restaurant?.zones?.map(({ name, fee }) => [name, fee])
  await press('أضف منطقة')
  // Saving without a name must show the message and leave the form open, since the next step types
  // into it.
  await press('احفظ')
  expect(screen.getByText('اكتب اسم المنطقة.')).toBeTruthy()
  await type('اسم المنطقة', 'قرجي')
  await press('احفظ')
  // A pattern, because the accessible name of the row may hold more than the zone's name.
  await press(/^قرجي/)
  await type('رسوم التوصيل (د.ل)', '٧٫٥')
  await press('احفظ')
  // A fee of 7.5 is stored as 7500, in thousandths. A single entry shows that the edit replaced
  // the zone instead of adding a second.
  expect(zones()).toEqual([['قرجي', 7_500]])
  await press(/^قرجي/)
  await press('احذف المنطقة')
  expect(zones()).toEqual([])
})
