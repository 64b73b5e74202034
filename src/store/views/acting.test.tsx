/** The views that depend on who is at the phone, on a real business. */
import { act, renderHook } from '@testing-library/react-native'
import { aShift } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { whatsNewSeenKey } from '@/core/settings/whatsNew'
import { aMembership } from '@/core/team/testing/fixtures'
import { writeKey } from '@/store/base/deviceKeys'
import { AuthProvider } from '@/store/session/session'
import { publishShopState } from '@/store/state/shopState'
import { publishData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { useActivity } from './activity'
import { settleBusinessGuard, useAsksBusinessType, useBusinessGuard, useWhatsNew } from './prompts'
import { useShops } from './shops'
import { useDrawer, useShifts } from './staff'

/**
 * The empty async act lets effects and promises started by the first render settle, so that
 * callers read a view at rest.
 */
async function watch<Result>(useView: () => Result) {
  const watched = renderHook(useView, { wrapper: AuthProvider })
  await act(async () => undefined)
  return watched
}

let shop: string

beforeEach(async () => {
  // The spaces around the name are deliberate input: the list below must show it trimmed.
  shop = (await openTestBusiness({ settings: { merchantName: ' بقالة النور ' } })).shop
})

describe('useShops', () => {
  it('lists his own businesses first, and remembers their names for when another is open', async () => {
    const { result } = await watch(useShops)
    expect(result.current).toMatchObject({ isOwnShop: true, isExtraBusiness: false, role: 'owner' })

    // Given with the job before the owned one, so the expected order proves sorting. Neither has a
    // name, so each falls back to a general word, one for a personal business and one for a
    // workplace.
    const memberships = [
      aMembership({ shopUid: 'work', shopName: undefined }),
      aMembership({ shopUid: 'wallet', shopName: undefined, owner: true, kind: 'personal' }),
    ]
    act(() => {
      // With the settings gone, the name of his own business can only come from what was
      // remembered while it was open.
      publishData({ settings: undefined })
      publishShopState({ memberships, activeShopUid: 'work', switchingTo: 'work' })
    })
    expect(result.current).toMatchObject({
      isOwnShop: false,
      role: 'cashier',
      personalShop: 'wallet',
      switchingTo: { uid: 'work', name: 'محل' },
      shops: [
        { uid: shop, name: 'بقالة النور' },
        { name: 'نشاط', role: 'owner' },
        { name: 'محل', own: false },
      ],
    })

    act(() => publishShopState({ ownHidden: true }))
    expect(result.current.shops.map(({ uid }) => uid)).toEqual(['wallet', 'work'])
  })

  it("does not give the next person's business the name of the last one's", async () => {
    await watch(useShops)
    const { uid } = await continueAs('cashier')
    const { result } = await watch(useShops)
    // Makes sure the member's own business is listed, so that its name can be checked. It must be
    // the default, not the name the owner's view has just remembered on the same device.
    act(() => publishShopState({ ownHidden: false }))
    expect(result.current.shops.find((business) => business.uid === uid)).toMatchObject({ name: 'محلي' })
  })
})

it('suggests the busier business until the own one is in use or he has answered', async () => {
  const { result } = await watch(useBusinessGuard)
  const sales = (count: number) => Array.from({ length: count }, (_, at) => anInvoice({ id: `sale-${at}` }))
  act(() => {
    // Five sales and a quote stand against six invoices elsewhere, and the suggestion still shows.
    // A sixth sale below ends it, so the quote does not count.
    publishData({ invoices: [...sales(5), anInvoice({ type: 'quote' })] })
    publishShopState({
      memberships: [aMembership()],
      usage: { 'shop-1': { invoices: 6, products: 0, customers: 0 } },
    })
  })
  expect(result.current).toMatchObject({ uid: 'shop-1', name: 'محل النور' })

  act(() => publishData({ invoices: sales(6) }))
  expect(result.current).toBeUndefined()

  // Brings the suggestion back first, so that its absence afterwards is due to the answer alone.
  act(() => publishData({ invoices: [] }))
  expect(result.current).toBeDefined()
  act(() => settleBusinessGuard(shop))
  expect(result.current).toBeUndefined()
})

it('asks the owner for his trade until he answers or waves it away', async () => {
  const { result } = await watch(useAsksBusinessType)
  expect(result.current).toBe(true)
  // The seed is merged into the stored settings and waits for the listeners, so the mounted view
  // has the new field when act ends.
  await act(() => seed({ settings: { businessTypeDismissedAt: '2024-05-07T08:00:00.000Z' } }))
  expect(result.current).toBe(false)
})

describe("what's new", () => {
  beforeEach(() => writeKey(whatsNewSeenKey(), undefined))

  it('shows to a member at once, and never again after he has closed it', async () => {
    await continueAs('cashier')
    const { result } = await watch(useWhatsNew)
    expect(result.current.show).toBe(true)
    act(() => result.current.dismiss())
    expect(result.current.show).toBe(false)
    // A freshly mounted view has no state from the first one, so this shows that closing was
    // remembered outside the component.
    expect((await watch(useWhatsNew)).result.current.show).toBe(false)
  })

  it.each([
    { who: 'an owner', mark: undefined, show: true },
    { who: 'no newcomer who was welcomed meanwhile', mark: 'yes', show: false },
  ])('shows to $who with his first invoice', async ({ mark, show }) => {
    const { result } = await watch(useWhatsNew)
    expect(result.current.show).toBe(false)
    // Written after the view was mounted: what decides is the mark as it stands when the first
    // invoice arrives, not as it was at the start.
    writeKey(whatsNewSeenKey(), mark)
    await act(() => seed({ invoices: [anInvoice()] }))
    expect(result.current.show).toBe(show)
  })
})

it('shows the shift and the drawer of the member who is viewed', async () => {
  const createdAt = '2024-05-07T09:00:00.000Z'
  await seed({
    shifts: [aShift({ openedBy: 'member-1', float: 1_000 })],
    invoices: [anInvoice()],
    payments: [
      aPayment({ id: 'his', amount: 300, createdAt, createdBy: 'member-1' }),
      aPayment({ id: 'the-owners', amount: 50, createdAt, createdBy: shop }),
    ],
  })
  const { result } = await watch(useShifts)
  // The only shift was opened by the member, so the owner, looking as himself, has none.
  expect(result.current).toEqual({ recent: [] })

  act(() => startViewAs(aMembership()))
  const { open } = result.current ?? {}
  // The float of 1,000 and the member's own payment of 300 make 1,300. The owner's 50 stays out
  // though it has the same time, and the invoice adds nothing by itself.
  expect(open && useDrawer.read(open)).toMatchObject({ float: 1_000, expected: 1_300 })
})

it('adds to the activity feed a list that arrives after the invoices', async () => {
  // Undefined stands for a list that has not arrived, unlike an empty one. The invoices are
  // already loaded by now, so the feed must also be rebuilt when only the customers change.
  publishData({ customers: undefined })
  const { result } = await watch(useActivity)
  expect(result.current).toEqual([])
  act(() => publishData({ customers: [aCustomer({ createdAt: '2024-05-07T09:00:00.000Z' })] }))
  expect(result.current).toMatchObject([{ action: 'create', label: 'زبون سالم' }])
})
