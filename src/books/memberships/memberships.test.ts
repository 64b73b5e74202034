/*
 * Sells, pauses, renews and deletes terms, and records visits, against a test business that is
 * opened afresh before each case. The cases call the same functions as the app and then read the
 * rows back from the store. They share one member, a monthly plan, a plan of ten visits and a sale
 * that is paid at once. The clock stands at 2025-03-20 until a case moves it with `goOnTo`, and
 * the expected dates follow from that day. Due renewals are billed only where a case runs them
 * itself.
 */
import { deleteCustomer } from '@/books/parties/customers'
import { runDueRecurring } from '@/books/sales/runDueRecurring'
import { voidSale } from '@/books/sales/voidSale'
import { planRevenue } from '@/core/memberships/memberList'
import type { MemberSubscription } from '@/core/memberships/memberships'
import { subView } from '@/core/memberships/subscriptionState'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aMemberPlan, aSubscription } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useMemberFile } from '@/store/views/memberships'
import { setMemberSubAutoBill } from './autoBilling'
import { checkIn, undoCheckIn } from './checkIns'
import { saveMemberPlan } from './plans'
import { deleteMemberSub, freezeMemberSub, resumeMemberSub, saveMemberSub, undeleteMemberSub } from './terms'

const month = aMemberPlan({ id: 'month' })
const tenVisits = aMemberPlan({ id: 'visits', name: '10 زيارات', kind: 'visits', visits: 10, months: 2 })
const salem = aCustomer({ id: 'salem', name: 'سالم', phone: '0912345678' })
/**
 * It has no id, so each sale made from it is a new term. A case that wants a repeated press adds
 * an id.
 */
const sale = { customerId: 'salem', customerName: 'سالم', planId: 'month', paid: true }

const term = (id: string) => storedRow('memberSubs', id)
const dateOf = (id = '') => storedRow('invoices', id)?.date

/**
 * Only `Date.now` is replaced, so code that calls `new Date()` without an argument would still see
 * the real day. Noon is local time, well away from both midnights.
 */
function goOnTo(day: string): void {
  jest.spyOn(Date, 'now').mockReturnValue(new Date(`${day}T12:00:00`).getTime())
}

beforeEach(async () => {
  await openTestBusiness({ customers: [salem], memberPlans: [month, tenVisits] })
  goOnTo('2025-03-20')
})
afterEach(() => jest.restoreAllMocks())

describe('selling a term', () => {
  it('writes the term with its sale and what was paid, once for two presses', async () => {
    const form = { ...sale, id: 'sub', method: 'card', cardCode: ' 123 ' }
    // Both presses carry the id `sub`. The second waits its turn, finds the stored term and gets
    // the same ids back, so there is one term, one invoice and one payment.
    const [sold] = await Promise.all([saveMemberSub(form), saveMemberSub(form)])
    expect(getData().memberSubs).toMatchObject([
      {
        startOn: '2025-03-20',
        endOn: '2025-04-19',
        price: month.price,
        cardCode: '123',
        invoiceId: sold.invoiceId,
      },
    ])
    expect(getData().invoices).toMatchObject([
      {
        items: [{ name: 'اشتراك شهري (20/03/2025 إلى 19/04/2025)' }],
        paymentType: 'cash',
        total: month.price,
      },
    ])
    expect(getData().payments).toMatchObject([
      { invoiceId: sold.invoiceId, amount: month.price, method: 'card' },
    ])
  })

  it('begins after what the member has, falls due then, and keeps his card', async () => {
    const first = await saveMemberSub({ ...sale, cardCode: '123' })
    // The first term lasts through 2025-04-19, so this one starts on the 20th. Unpaid, it is a
    // credit sale that falls due on its first day, and the card code comes from the current term
    // because the form gives none.
    const { subId, invoiceId } = await saveMemberSub({ ...sale, paid: false })
    expect(term(subId)).toMatchObject({ startOn: '2025-04-20', renewsId: first.subId, cardCode: '123' })
    expect(storedRow('invoices', invoiceId)).toMatchObject({ paymentType: 'credit', dueDate: '2025-04-20' })
  })

  it('adds a new member, and takes nothing for a gift', async () => {
    // A price of 0 is kept, since only an absent price falls back to that of the plan. The sale
    // still counts as paid, but nothing was received, so no payment row may appear.
    const form = { customerName: ' منى ', customerPhone: '0920000000', planId: 'month', price: 0, paid: true }
    const { customerId, invoiceId } = await saveMemberSub(form)
    expect(storedRow('customers', customerId)).toMatchObject({ name: 'منى', phone: '0920000000' })
    expect(storedRow('invoices', invoiceId)).toMatchObject({ customerId, paymentType: 'cash', total: 0 })
    expect(getData().payments).toEqual([])
  })

  it('takes in anew who was deleted meanwhile, so that the door knows him', async () => {
    // No customer is stored under `gone`, so one is made from the name on the form, and the visit
    // below uses the id that the sale gave back.
    const { customerId } = await saveMemberSub({ ...sale, customerId: 'gone', customerName: 'علي' })
    expect(storedRow('customers', customerId)).toMatchObject({ name: 'علي' })
    await expect(checkIn({ customerId })).resolves.toMatchObject({ created: true })
  })

  // Each case spoils one thing in a sale that is otherwise valid. 2025-02-30 has the form of a
  // date but is not in the calendar.
  it.each([
    { fields: { customerId: undefined, customerName: ' ' }, says: 'اختر المشترك' },
    { fields: { planId: 'gone' }, says: 'اختر خطة' },
    { fields: { startOn: '2025-02-30' }, says: 'تاريخ البدء' },
    { fields: { price: -1 }, says: 'السعر لا يكون سالبًا' },
    { fields: { planId: 'visits', autoBill: true }, says: 'الفوترة التلقائية متاحة' },
  ])('is refused with "$says"', async ({ fields, says }) => {
    await expect(saveMemberSub({ ...sale, ...fields })).rejects.toThrow(says)
    expect([getData().memberSubs, getData().invoices]).toEqual([[], []])
  })

  it('leaves nothing behind in a closed period, not even the new customer', async () => {
    // The new customer is only planned before the sale and is written in the same batch, so a
    // refused sale leaves him out too.
    await seed({ settings: { booksClosedThrough: '2025-03-31' } })
    await expect(saveMemberSub({ ...sale, customerId: undefined, customerName: 'منى' })).rejects.toThrow(
      'مقفلة',
    )
    expect([getData().memberSubs, getData().customers]).toEqual([[], [salem]])
  })
})

describe('automatic billing', () => {
  // A month from 2025-03-30 lasts through 2025-04-29, so the first renewal is due on the 30th.
  // That day lies past the 28th, the latest day of the month on which a schedule goes on running,
  // and the cases below show both.
  const autoTerm = async () => {
    goOnTo('2025-03-30')
    return saveMemberSub({ ...sale, autoBill: true })
  }

  it('bills each term that began while the app stayed shut, and the member stays active', async () => {
    const { subId, recurringId = '' } = await autoTerm()
    expect(storedRow('recurring', recurringId)).toMatchObject({
      nextRunOn: '2025-04-30',
      dayOfMonth: 28,
      lines: [{ name: 'اشتراك شهري', unitPrice: month.price }],
    })
    goOnTo('2025-07-10')
    const { created } = await runDueRecurring()
    // Three runs were missed by 2025-07-10, and each bill is dated on its own day, not on the day
    // the app was opened. After the first on the 30th they keep to the 28th, and the next one,
    // 2025-07-28, is not due yet.
    expect(created.map(({ invoiceId }) => dateOf(invoiceId))).toEqual([
      '2025-04-30',
      '2025-05-28',
      '2025-06-28',
    ])
    expect(subView(term(subId) as MemberSubscription, '2025-07-10', getData()).state).toBe('active')
  })

  it('waits while a term is used that was bought by hand', async () => {
    const { recurringId = '' } = await autoTerm()
    // The term bought by hand covers 2025-04-30 to 2025-05-29, so the schedule moves on by that
    // month and bills on 2025-05-30.
    await saveMemberSub(sale)
    expect(storedRow('recurring', recurringId)).toMatchObject({ active: true, nextRunOn: '2025-05-30' })
  })

  it('waits no longer once that term is deleted', async () => {
    const { recurringId = '' } = await autoTerm()
    const { subId } = await saveMemberSub(sale)
    await deleteMemberSub(subId)
    // With the bought month gone, the day after the first term is unpaid again, so the run returns
    // from 2025-05-30 to 2025-04-30.
    expect(storedRow('recurring', recurringId)).toMatchObject({ active: true, nextRunOn: '2025-04-30' })
  })

  it('keeps its member from being deleted: he would be billed for ever', async () => {
    const { subId } = await autoTerm()
    await expect(deleteCustomer('salem')).rejects.toThrow('يتجدد تلقائيًا')
    // Switching off is enough: the schedule stays stored but inactive, and the member may then be
    // deleted.
    await setMemberSubAutoBill(subId, false)
    await deleteCustomer('salem')
    expect(getData().customers).toEqual([])
  })

  it('is handed on to a new term that bills itself', async () => {
    const first = await autoTerm()
    const { recurringId } = await saveMemberSub({ ...sale, autoBill: true })
    expect(
      getData()
        .recurring?.filter(({ active }) => active)
        .map(({ id }) => id),
    ).toEqual([recurringId])
    // Switching the first term on again resumes its old schedule under the same id and stops the
    // newer one, so one schedule is active after either step.
    expect(await setMemberSubAutoBill(first.subId, true)).toBe(first.recurringId)
    expect(
      getData()
        .recurring?.filter(({ active }) => active)
        .map(({ id }) => id),
    ).toEqual([first.recurringId])
  })

  it('stops a pause until it is off, and cannot begin during one', async () => {
    const { subId, recurringId } = await autoTerm()
    await expect(freezeMemberSub(subId)).rejects.toThrow('أوقف الفوترة التلقائية أولًا')
    // The id comes back although billing is now off, because the schedule is only made inactive
    // and can be resumed later.
    expect(await setMemberSubAutoBill(subId, false)).toBe(recurringId)
    await freezeMemberSub(subId)
    await expect(setMemberSubAutoBill(subId, true)).rejects.toThrow('استأنف الاشتراك أولًا')
  })

  it('of a term that is to follow stops the pause of the present one as well', async () => {
    const { subId } = await saveMemberSub(sale)
    const next = await saveMemberSub({ ...sale, autoBill: true })
    expect(useMemberFile.read('salem')?.renewedBy?.id).toBe(next.subId)
    // The present term has no schedule of its own. The one that blocks the pause belongs to the
    // term that renews it, so that is the one to switch off.
    await expect(freezeMemberSub(subId)).rejects.toThrow('أوقف الفوترة التلقائية أولًا')
    await setMemberSubAutoBill(next.subId, false)
    await freezeMemberSub(subId)
  })

  it('gives no month whose bill was voided, and counts it nowhere', async () => {
    const { subId } = await autoTerm()
    goOnTo('2025-05-02')
    // On 2025-05-02 this bills the month from 2025-04-30. With that bill voided the member has
    // only the days through 2025-04-29, and the revenue counts the first sale alone.
    const { created } = await runDueRecurring()
    await voidSale(created[0]?.invoiceId ?? '', 'غادر')
    expect(subView(term(subId) as MemberSubscription, '2025-05-02', getData()).state).toBe('expired')
    expect(planRevenue('2025-03-01', '2025-05-31', getData())).toMatchObject([
      { terms: 1, total: month.price },
    ])
    // The schedule does not bill the voided month a second time.
    expect((await runDueRecurring()).created).toEqual([])
  })

  it('comes back with a term that was deleted by mistake, and waits for it again', async () => {
    const { subId, recurringId = '' } = await autoTerm()
    const byHand = await saveMemberSub(sale)
    // Sorted, because a row that is put back may stand elsewhere in the list.
    const termsAndRuns = () => [
      getData()
        .memberSubs?.map(({ id, endOn }) => [id, endOn])
        .sort(),
      getData().recurring?.map(({ id, active, nextRunOn }) => [id, active, nextRunOn]),
    ]
    const before = termsAndRuns()
    // Deleting the bought term brings the run forward, and putting it back must postpone it again
    // to the same day as before.
    await undeleteMemberSub(await deleteMemberSub(byHand.subId))
    expect(termsAndRuns()).toEqual(before)
    // Read before the deletion, which removes the schedule together with its term. The deletion
    // gives back only the term, so the schedule has to be handed over separately.
    const schedule = storedRow('recurring', recurringId)
    await undeleteMemberSub(await deleteMemberSub(subId), schedule)
    expect(termsAndRuns()).toEqual(before)
  })

  it('goes with its term, whose sale stays', async () => {
    const { subId, invoiceId } = await autoTerm()
    expect(await deleteMemberSub(subId)).toMatchObject({ id: subId })
    expect([getData().memberSubs, getData().recurring]).toEqual([[], []])
    // Only the term and its schedule go. The invoice keeps its place in the books with its date.
    expect(dateOf(invoiceId)).toBe('2025-03-30')
  })
})

it('gives the days of a pause back, and moves the term that he bought to follow', async () => {
  const { subId } = await saveMemberSub(sale)
  const next = await saveMemberSub(sale)
  await freezeMemberSub(subId)
  goOnTo('2025-03-25')
  await resumeMemberSub(subId)
  // The pause took 20 to 24 March, five days, since the day of return counts as used. The end
  // moves from 19 to 24 April, and the following term starts on the 25th.
  expect(term(subId)).toMatchObject({
    endOn: '2025-04-24',
    freezes: [{ from: '2025-03-20', to: '2025-03-24' }],
  })
  // The field must be gone from the row, not merely be undefined.
  expect(term(subId)).not.toHaveProperty('frozenFrom')
  expect(term(next.subId)).toMatchObject({ startOn: '2025-04-25', endOn: '2025-05-24' })
})

it('keeps a term that he paid for ahead until he is back from a pause', async () => {
  const { subId } = await saveMemberSub(sale)
  const next = await saveMemberSub(sale)
  await checkIn({ customerId: 'salem' })
  await freezeMemberSub(subId)
  // The following term was to run from 2025-04-20 to 2025-05-19, so without being moved it would
  // have passed entirely during the pause.
  goOnTo('2025-06-01')
  await resumeMemberSub(subId)
  // From 20 March through 31 May 73 days were paused, and 2025-04-19 plus 73 days is 2025-07-01.
  expect(term(subId)).toMatchObject({ endOn: '2025-07-01' })
  // A moved term keeps its number of days, here 30, rather than being counted anew as a calendar
  // month, which would end on 2025-08-01.
  expect(term(next.subId)).toMatchObject({ startOn: '2025-07-02', endOn: '2025-07-31' })
})

describe('a visit', () => {
  const visit = { customerId: 'salem' }

  it('is counted once a day against the term that is on, and can be taken back', async () => {
    const { subId } = await saveMemberSub({ ...sale, planId: 'visits' })
    // The first visit asks to be let in outside a term, yet a live one is there, so it is counted
    // against that term. The second finds the visit already stored.
    const [first, second] = await Promise.all([checkIn({ ...visit, outside: true }), checkIn(visit)])
    expect([first.created, second.created]).toEqual([true, false])
    expect(getData().checkIns).toMatchObject([{ id: '2025-03-20_salem', subId, customerName: 'سالم' }])
    expect(getData().checkIns?.[0]).not.toHaveProperty('outside')
    await undoCheckIn(first.id)
    expect(getData().checkIns).toEqual([])
  })

  it.each([
    { subs: [], says: 'لا يوجد اشتراك لهذا المشترك.' },
    { subs: [{ frozenFrom: '2025-03-10' }], says: 'اشتراكه موقوف مؤقتًا.' },
    { subs: [{ startOn: '2025-04-01' }], says: 'اشتراكه لم يبدأ بعد.' },
    { subs: [{ kind: 'visits', visits: 0 }], says: 'اشتراكه انتهت زياراته.' },
    { subs: [{ endOn: '2025-03-19' }], says: 'اشتراكه انتهى.' },
  ] as const)('is refused with "$says" unless he is let in all the same', async ({ subs, says }) => {
    // These dates include 2025-03-20, so each case is refused for the one field that it changes.
    const dates = { startOn: '2025-03-01', endOn: '2025-04-30' }
    await seed({
      memberSubs: subs.map((fields) => aSubscription({ ...dates, customerId: 'salem', ...fields })),
    })
    await expect(checkIn(visit)).rejects.toThrow(says)
    // The same member with the same term is now let in, and the visit is marked as outside.
    await checkIn({ ...visit, outside: true })
    expect(getData().checkIns).toMatchObject([{ outside: true }])
  })

  it('is refused for tomorrow and for a stranger', async () => {
    await expect(checkIn({ ...visit, date: '2025-03-21' })).rejects.toThrow('بعد اليوم')
    await expect(checkIn({ customerId: 'nobody' })).rejects.toThrow('هذا المشترك غير موجود.')
  })
})

it('keeps a stopped plan stopped, and its first day', async () => {
  // Three values are cleaned on saving: the name is trimmed, the 12 visits are dropped because a
  // period plan has none, and 0.4 rounds to 0.
  const plan = { name: ' ربع سنوي ', kind: 'period', months: 3, visits: 12, price: 0.4 } as const
  const id = await saveMemberPlan({ ...plan, active: false, note: 'صيف' })
  const { createdAt } = storedRow('memberPlans', id) ?? {}
  // This save leaves out both `active` and the note. An absent `active` keeps what is stored, so
  // the plan remains stopped, while an absent note clears the old one.
  await saveMemberPlan({ ...plan, id })
  // The fields about who saved it and when are taken out, so that the rest can be compared as a
  // whole.
  const { createdBy, createdByName, updatedAt, updatedBy, updatedByName, ...stored } =
    storedRow('memberPlans', id) ?? {}
  expect(stored).toEqual({
    id,
    name: 'ربع سنوي',
    kind: 'period',
    months: 3,
    price: 0,
    active: false,
    createdAt,
  })
})
