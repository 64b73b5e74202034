/*
 * Exercises the web service modules together: how a call fails, times out and names its business,
 * then businesses, the team and its invites. Requests run through a spy to the built-in service,
 * so most tests see real answers. A test that needs a broken or silent line queues one answer for
 * the next request alone. `beforeEach` opens a fresh business and then clears the spy, so that the
 * requests of the opening are not counted.
 */
import { aMembership } from '@/core/team/testing/fixtures'
import { LedgerRefusal } from '@/core/values/refusal'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import * as service from '@/platform/service'
import { getFirebaseAuth, signOut } from '@/platform/signIn/auth'
import * as memberships from '@/store/session/memberships'
import { continueAs, openTestBusiness, type TestBusiness } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { accountError, deleteAccount } from './account'
import { setMyPin } from './approvals'
import { askService, requireUser } from './askService'
import { uploadAsset } from './assets'
import {
  businessError,
  businessSurvey,
  createBusiness,
  createPersonalSpace,
  deleteBusiness,
  personalSpaceError,
} from './businesses'
import { createInvite, listInvites, redeemInvite, revokeInvite } from './invites'
import { signInMethods } from './memberDetails'
import { createStaffAccount, resetStaffPassword, signInWithStaffPassword } from './staff'
import { fetchWaMessages } from './whatsapp'

const send = jest.spyOn(service, 'sendToService')
/**
 * Replaces the next answer only; later requests reach the built-in service again.
 */
const answerWith = (body: string, status = 200) => send.mockResolvedValueOnce(new Response(body, { status }))
/**
 * The second argument of `sendToService` holds the headers, body and signal that the tests
 * inspect.
 */
const lastRequest = () => send.mock.lastCall?.[1]

function setPinWithSlowToken(): Promise<void> {
  // The token takes 7 of the 8 seconds that a PIN may take, leaving 1 for the request. If the
  // limit began only with the request, the failure would come at 15 seconds.
  const slow = new Promise<string>((resolve) => setTimeout(resolve, 7_000, 'token'))
  jest.spyOn(requireUser(), 'getIdToken').mockReturnValueOnce(slow)
  return setMyPin('2580')
}

let business: TestBusiness

beforeEach(async () => {
  business = await openTestBusiness({ settings: { merchantName: 'دار الأناقة' } })
  send.mockClear()
})

describe('a call', () => {
  afterEach(() => jest.useRealTimers())

  // Only a JSON object with an `error` names its own code, and its other fields, such as `until`,
  // travel with the failure. Every other body leads to the caller's `fallback`.
  it.each([
    {
      answer: 'names a code',
      body: '{"error":"locked","until":"x"}',
      failure: { message: 'locked', until: 'x' },
    },
    { answer: 'names none', body: '{}', failure: { message: 'its_own' } },
    { answer: 'is no JSON', body: '<html>', failure: { message: 'its_own' } },
    { answer: 'is null', body: 'null', failure: { message: 'its_own' } },
  ])('fails when the refusal $answer', async ({ body, failure }) => {
    answerWith(body, 500)
    await expect(askService('/api/x', { fallback: 'its_own' })).rejects.toMatchObject(failure)
  })

  it('fails with "offline" when no answer comes', async () => {
    await setDatabaseLine({ state: 'unreachable' })
    await expect(deleteAccount()).rejects.toThrow('offline')
  })

  // The limits differ by call: a till cannot wait long for a PIN, while a deletion or an upload
  // may need more time.
  it.each([
    { what: 'a question', call: listInvites, seconds: 20 },
    { what: 'a deletion', call: deleteAccount, seconds: 120 },
    { what: 'a PIN at the till', call: () => setMyPin('2580'), seconds: 8 },
    { what: 'a PIN whose token was slow to come', call: setPinWithSlowToken, seconds: 8 },
    { what: 'the log of messages', call: fetchWaMessages, seconds: 20 },
    { what: 'a picture of 100 KB', call: () => uploadAsset('x'.repeat(100_000)), seconds: 70 },
  ])('fails with "offline" when the line swallows $what', async ({ call, seconds }) => {
    jest.useFakeTimers()
    // A promise that never settles stands for a line that neither answers nor breaks.
    send.mockReturnValueOnce(new Promise(() => {}))
    const failed = jest.fn()
    // The handler is attached before the clock moves, so the rejection is caught whenever it
    // comes.
    call().catch(failed)
    // Both sides of the limit are checked: for 8 seconds, nothing has failed at 7,999 ms and the
    // call has failed at 8,000 ms.
    await jest.advanceTimersByTimeAsync(seconds * 1_000 - 1)
    expect(failed).not.toHaveBeenCalled()
    await jest.advanceTimersByTimeAsync(1)
    expect(failed).toHaveBeenCalledWith(expect.objectContaining({ message: 'offline' }))
    // The request itself must be cancelled too, not merely given up by the caller.
    expect(lastRequest()?.signal?.aborted).toBe(true)
  })

  it('sends nothing when nobody is signed in', async () => {
    await signOut(getFirebaseAuth())
    await expect(listInvites()).rejects.toThrow('unauthenticated')
    expect(send).not.toHaveBeenCalled()
  })

  it('changes nothing of the team or the account while a member is being viewed', async () => {
    startViewAs(aMembership())
    await expect(createInvite('cashier')).rejects.toBeInstanceOf(LedgerRefusal)
    await expect(resetStaffPassword('anybody')).rejects.toBeInstanceOf(LedgerRefusal)
    await expect(deleteAccount()).rejects.toBeInstanceOf(LedgerRefusal)
    await expect(deleteBusiness('دار الأناقة')).rejects.toBeInstanceOf(LedgerRefusal)
    await expect(createBusiness('فرع')).rejects.toBeInstanceOf(LedgerRefusal)
    // Each refusal has to come before the request, since a change that was sent could no longer be
    // held back.
    expect(send).not.toHaveBeenCalled()
  })

  // The owner's own business needs no `X-Shop`. A partner's calls carry the owner's, but starting
  // a business concerns none that exists, so the header is absent even then.
  it("names the open business only when it is another's, and never when one is started", async () => {
    await businessSurvey()
    expect(lastRequest()?.headers).not.toHaveProperty('X-Shop')
    await continueAs('partner')
    await listInvites()
    expect(lastRequest()?.headers).toHaveProperty('X-Shop', business.shop)
    await createBusiness('فرع')
    expect(lastRequest()?.headers).not.toHaveProperty('X-Shop')
  })

  it.each([
    { call: () => createBusiness('فرع'), code: 'create_failed' },
    { call: () => redeemInvite('K7P4M2XY'), code: 'failed' },
    { call: () => resetStaffPassword('anybody'), code: 'failed' },
  ])('does not take a page from a hotspot for a success ($code)', async ({ call, code }) => {
    // The status is 200, so only the missing fields reveal that this is not the service's answer.
    // Each of these functions checks for the field it cannot do without.
    answerWith('<html>')
    await expect(call()).rejects.toThrow(code)
  })
})

describe('businesses', () => {
  it('starts one under its trimmed name, and the personal space only once', async () => {
    expect(await createBusiness('  فرع السوق ')).toEqual({ shop: expect.any(String), name: 'فرع السوق' })
    const space = await createPersonalSpace()
    expect(space).toMatchObject({ name: 'محفظتي', existing: false })
    // Another platform makes no second space: the same one comes back, now marked as existing.
    expect(await createPersonalSpace({ platform: 'android' })).toEqual({ ...space, existing: true })
  })

  it('expects a business to vanish only unless its deletion fails', async () => {
    const expectGone = jest.spyOn(memberships, 'expectBusinessGone')
    await expect(deleteBusiness('غيره')).rejects.toThrow('confirm_name')
    // The business is announced as going before the answer is known, and the failure takes that
    // back with undefined.
    expect(expectGone.mock.calls).toEqual([[business.shop], [undefined]])

    answerWith('{}')
    // An empty answer is filled with 0 and an empty list, so callers need not check for missing
    // fields.
    expect(await deleteBusiness('دار الاناقه')).toEqual({ detached: 0, otherBusinesses: [] })
    expect(expectGone).toHaveBeenLastCalledWith(business.shop)
  })

  // The codes are looked up in several tables in turn. "constructor" is a property that plain
  // objects inherit, so it shows that an inherited name is not taken for a known code.
  it.each([
    { why: 'the earlier table wins', text: businessError('delete_failed'), holds: 'حذف النشاط' },
    { why: 'a later table is asked', text: personalSpaceError('too_many'), holds: 'أكبر عدد' },
    { why: 'the last table is asked', text: personalSpaceError('offline'), holds: 'لا يوجد اتصال' },
    { why: 'an unknown code falls back', text: personalSpaceError('constructor'), holds: 'تعذّر فتح' },
    { why: 'the fallback can be chosen', text: accountError('demo', 'rename_failed'), holds: 'حفظ الاسم' },
  ])('explains a failure: $why', ({ text, holds }) => expect(text).toContain(holds))
})

describe('the team', () => {
  it('signs a member of staff in with his newest password, and without a token', async () => {
    const phone = '0912345678'
    const first = await createStaffAccount({ phone, name: 'سالم', role: 'cashier' })
    const details = await askService<{ people: object }>(`/api/staff/details?shop=${business.shop}`)
    // The details are keyed by uid, and the first key is taken for the new cashier; the last
    // expectation of this test confirms it.
    const [uid = ''] = Object.keys(details.people ?? {})
    // Two spaces trim to an empty string, which becomes undefined and is dropped from the JSON.
    // His number therefore stays as it is.
    const { password } = await resetStaffPassword(uid, '  ')
    expect(lastRequest()?.body).not.toContain('phone')

    // The reset has replaced the first password, so only the newest one signs him in.
    await expect(signInWithStaffPassword(phone, first.password ?? '')).rejects.toThrow('wrong')
    await signInWithStaffPassword(phone, password)
    expect(lastRequest()?.headers).not.toHaveProperty('Authorization')
    expect(getFirebaseAuth().currentUser?.uid).toBe(uid)
  })

  it('lists an invite until it is revoked', async () => {
    const { code = '' } = await createInvite('manager')
    expect(await listInvites()).toMatchObject([{ code, role: 'manager', maxUses: 1 }])
    await revokeInvite(code)
    // The list asks for used and expired invites as well, yet a revoked one is gone from it
    // altogether.
    expect(await listInvites()).toEqual([])
  })

  // An address beside Google is not counted as a way in, while an address without such a provider
  // is.
  it.each([
    { details: undefined, methods: [] },
    { details: { providers: ['google.com'], email: 'a@example.com' }, methods: ['Google'] },
    { details: { email: 'a@example.com', phone: '+218912345678' }, methods: ['البريد', 'رقم الهاتف'] },
  ])('names the ways in: $methods', ({ details, methods }) => expect(signInMethods(details)).toEqual(methods))
})
