/*
 * Runs the whole shift screen against a test business, from opening and counting to closing and
 * correcting. A typical case opens a shift for a role, seeds invoices, payments or other shifts,
 * mounts the screen, types a count and then checks the text on screen, the stored shifts or the
 * audit events. Amounts are stored in thousandths while the field takes whole dinars, so 50,000 in
 * a record is 50 when typed. Writes finish asynchronously, so a wait has to follow the presses
 * that store or calculate something before the result is checked.
 */
import { act, fireEventAsync, renderAsync, screen, within } from '@testing-library/react-native'

import { openShift } from '@/books/till/shifts'
import { anOrder } from '@/core/food/testing/fixtures'
import { anExpense, aShift } from '@/core/money/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { PAID_FROM_ELSEWHERE } from '@/core/till/drawer'
import { isoTime } from '@/core/values/days'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { auditEvents, continueAs, continueAsUser, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { setMyPin } from '@/store/webService/approvals'
import { ShiftScreen } from './ShiftScreen'

/**
 * Fails when no button or more than one carries the name. A string has to match the whole name,
 * while a pattern may match part of it, which suits rows whose name holds several texts.
 */
const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))
/**
 * Waits 30 real milliseconds inside act, so that pending promises and the renders they cause are
 * done before the next check.
 */
const settled = () => act(() => new Promise((resolve) => setTimeout(resolve, 30)))
/**
 * Asks the store and not the screen. It looks at everybody's shifts, so a single open one is
 * enough.
 */
const isOpen = () => getData().shifts?.some(({ closedAt }) => !closedAt)

/** The books expect 150: a float of 50, and 100 that came in. */
async function count(dinars: string) {
  await seed({ invoices: [anInvoice()], payments: [aPayment({ amount: 100_000, createdAt: isoTime() })] })
  await renderAsync(<ShiftScreen />)
  await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), dinars)
  // The expected figure stays hidden until the count has been entered, so nobody can type what the
  // books want to see.
  expect(screen.queryByText(/150/)).toBeNull()
  await press('احسب الفرق')
  await settled()
  expect(screen.getAllByText(/150/).length).toBeGreaterThan(0)
  // Whether this closes the shift or first asks for consent depends on the role and on the
  // difference, so the callers check the outcome.
  await press('إقفال الوردية')
  await settled()
}

/**
 * The PIN is set before the role changes, so it belongs to the one who can approve and not to the
 * cashier. The shift starts with a float of 50, and the screen isn't mounted yet.
 */
async function openedBy(role: 'cashier' | 'manager') {
  await openTestBusiness()
  await setMyPin('2580', 'أمل')
  const { uid } = await continueAs(role)
  await openShift({ by: uid, float: 50_000 })
}

// 100 counted against 150 leaves 50 missing, which is beyond the limit of 20.
it('asks a manager about a large shortfall, and closes only with his consent', async () => {
  await openedBy('cashier')
  await count('100')
  expect(screen.getByText('عجز في الدرج')).toBeTruthy()
  // Refusing consent must leave the shift open, with the count still there for another try.
  await press('تراجع')
  await settled()
  expect(isOpen()).toBe(true)

  await press('إقفال الوردية')
  await settled()
  // Each digit is a button of its own, pressed one after the other so that every press is handled
  // before the next.
  for (const digit of '2580') await press(digit)
  await press('وافِق')
  await settled()
  expect(isOpen()).toBe(false)
  // The amount keeps its sign, so a shortfall is recorded below zero, together with the approval.
  expect(await auditEvents()).toContainEqual(
    expect.objectContaining({ action: 'shift.close', amount: -50_000, approval: expect.anything() }),
  )
})

// Against the expected 150, a count of 130 lacks exactly 20, which still passes without consent.
// 900 is 750 over, and an overage isn't asked about. 0 lacks everything, but a manager needs
// nobody else's consent.
it.each([
  { role: 'cashier', counted: '130', reading: 'عجز', why: 'a shortfall at the limit' },
  { role: 'cashier', counted: '900', reading: 'زيادة', why: 'an overage' },
  { role: 'manager', counted: '0', reading: 'عجز', why: 'his own shortfall' },
] as const)('lets a $role close $why without asking', async ({ role, counted, reading }) => {
  await openedBy(role)
  await count(counted)
  expect(isOpen()).toBe(false)
  expect(screen.getByText('ورديات سابقة')).toBeTruthy()
  expect(screen.getByText(reading)).toBeTruthy()
})

it('says that money must have come from elsewhere where more was paid than the drawer held', async () => {
  await openedBy('manager')
  // With 300 paid out of a float of 50 the books come to -250. The caution depends on that figure
  // and not on what is counted.
  await seed({ expenses: [anExpense({ amount: 300_000, createdAt: isoTime() })] })
  await renderAsync(<ShiftScreen />)
  await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), '50')
  await press('احسب الفرق')
  await settled()
  expect(screen.getByText(PAID_FROM_ELSEWHERE)).toBeTruthy()
})

it('matches once he says that what the owner took lies in his drawer, too', async () => {
  await openedBy('cashier')
  // Taken by somebody else, so the cashier's own books expect just the float of 50 and a count of
  // 150 is 100 over.
  const taken = aPayment({ amount: 100_000, createdAt: isoTime(), createdBy: 'owner', createdByName: 'أمل' })
  await seed({ invoices: [anInvoice()], payments: [taken] })
  await renderAsync(<ShiftScreen />)
  await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), '150')
  await press('احسب الفرق')
  await settled()
  expect(screen.getByText('زيادة')).toBeTruthy()
  // Switching it on raises the expected amount by the owner's 100, and the result changes without
  // a new calculation.
  await fireEventAsync.press(screen.getByRole('switch', { name: 'نقد أمل كان في هذا الدرج' }))
  expect(screen.getByText('مطابق')).toBeTruthy()
  await press('إقفال الوردية')
  await settled()
  // The stored shift remembers whose cash was counted with it, so that its difference stays
  // explained.
  expect(getData().shifts).toMatchObject([{ variance: 0, sharedWith: ['owner'] }])
})

// The drawer should hold 150 and the owner has paid out 90. A count of 60 lacks just those 90, 150
// lacks nothing, and 130 lacks 20, which his payment doesn't explain.
it.each([
  { missing: 'as much', counted: '60', isTold: true },
  { missing: 'nothing', counted: '150', isTold: false },
  { missing: 'far less', counted: '130', isTold: false },
])(
  'tells a cashier, who lacks $missing, of what the owner has paid: $isTold',
  async ({ counted, isTold }) => {
    await openedBy('cashier')
    const paid = { amount: 90_000, createdAt: isoTime(), createdBy: 'owner', createdByName: 'أمل' }
    await seed({
      invoices: [anInvoice()],
      payments: [aPayment({ amount: 100_000, createdAt: isoTime() })],
      expenses: [anExpense(paid)],
    })
    await renderAsync(<ShiftScreen />)
    await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), counted)
    await press('احسب الفرق')
    await settled()
    // True becomes 1 and false 0, so one line checks both that the hint is there and that it is
    // absent.
    expect(screen.queryAllByText(/^دفع أمل نقدًا أثناء الوردية/)).toHaveLength(Number(isTold))
    // It may have been the owner's own money.
    expect(screen.queryAllByRole('switch')).toEqual([])
  },
)

it.each(['cashier', 'manager'] as const)(
  'tells a %s that the same 10 may have been missed by another count, and asks only who may say so',
  async (role) => {
    await openedBy(role)
    // Closing a millisecond from now keeps the end of the shift after its start.
    const closed = { openedAt: isoTime(), closedAt: isoTime(Date.now() + 1), followsBooks: true }
    const his = { id: 'his', openedBy: 'owner', openedByName: 'أمل', float: 50_000 }
    // The owner's shift also began with 50 and was counted at 40, so both counts lack the same 10.
    const noon = aShift({ ...his, ...closed, counted: 40_000, variance: -10_000 })
    // The open shift is passed along with the new one, so that the list still holds it.
    await seed({ shifts: [...(getData().shifts ?? []), noon] })
    await renderAsync(<ShiftScreen />)
    await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), '40')
    await press('احسب الفرق')
    await settled()
    // The cashier learns that there was another count, but gets neither its result nor a switch.
    if (role === 'cashier') {
      expect(screen.getByText(/^عدّ أمل درجًا أثناء الوردية/)).toBeTruthy()
      expect(screen.queryAllByRole('switch')).toEqual([])
      return
    }
    expect(screen.getByText(/^وجد عند العدّ عجزًا بـ .*10 د\.ل/)).toBeTruthy()
    // Once both counts are taken to be of one drawer, the 10 are missing once and not twice, and
    // this count matches.
    await fireEventAsync.press(screen.getByRole('switch', { name: 'عدّ أمل هذا الدرج أيضًا' }))
    expect(screen.getByText('مطابق')).toBeTruthy()
  },
)

it.each([
  { role: 'cashier', road: /المدير يصحّح ذلك بعد الإقفال/ },
  { role: 'manager', road: /ألغِ نقد .* في تصحيح وردية أمل/ },
] as const)(
  'tells a $role that another drawer was counted with the cash missing here',
  async ({ role, road }) => {
    await openedBy(role)
    // The defaults satisfy the types if there were no shift; here the first one is the shift just
    // opened.
    const { openedBy: uid = '', openedAt = '' } = { ...getData().shifts?.[0] }
    const closed = { openedAt, closedAt: isoTime(Date.now() + 1), followsBooks: true, sharedWith: [uid] }
    // This drawer was counted with the cash of the one who is counting now. His books expect 150,
    // he counts 50, and the missing 100 is what lies in the other count.
    const other = aShift({ id: 'other', openedBy: 'owner', openedByName: 'أمل', ...closed, counted: 100_000 })
    await seed({
      shifts: [...(getData().shifts ?? []), other],
      invoices: [anInvoice()],
      payments: [aPayment({ amount: 100_000, createdAt: isoTime(), createdBy: uid })],
    })
    await renderAsync(<ShiftScreen />)
    await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), '50')
    await press('احسب الفرق')
    await settled()
    // Both are told where the cash went, but the cashier is sent to the manager and the manager to
    // the correction itself.
    expect(screen.getByText(road)).toBeTruthy()
  },
)

it('reads as matching what was given back for a sale of yesterday, and says why', async () => {
  await openedBy('cashier')
  // It closed with 120 that today's books know nothing of.
  const [openedAt = '', closedAt] = [30, 20].map((hours) => isoTime(Date.now() - hours * 3_600_000))
  // The old count held 120 that the books lack, and today's count of 30 lacks 120 of the expected
  // 150. The two cancel out, so nothing is left to find.
  const matched = aShift({ openedAt, closedAt, counted: 120_000, variance: 0, followsBooks: true })
  await seed({
    shifts: [...(getData().shifts ?? []), matched],
    invoices: [anInvoice()],
    payments: [aPayment({ amount: 100_000, createdAt: isoTime() })],
  })
  await renderAsync(<ShiftScreen />)
  await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), '30')
  await press('احسب الفرق')
  await settled()
  expect(screen.getByText('مطابق')).toBeTruthy()
  expect(screen.getByText(/^120 د.ل سببها تصحيح في وردية أُقفلت، فلا تُحسب عجزًا/)).toBeTruthy()
  await press('إقفال الوردية')
  await settled()
  expect(isOpen()).toBe(false)
  // Closing goes through without consent and is recorded as 0, although the count is 120 below the
  // books' own figure.
  expect(await auditEvents()).toMatchObject([{ action: 'shift.close', amount: 0 }])
})

it('lets a manager correct what a cashier mistyped, and the cashier not', async () => {
  await openedBy('cashier')
  await count('900')
  // For the cashier the row is plain text, so no button carries the reading.
  expect(screen.queryByRole('button', { name: /زيادة/ })).toBeNull()

  // The screen is taken down before the user changes, so it starts afresh with the rights of the
  // next one.
  await screen.unmountAsync()
  await continueAsUser()
  await renderAsync(<ShiftScreen />)
  await press(/زيادة/)
  await fireEventAsync.changeText(screen.getByLabelText('ما عُدّ عند الإقفال'), '150')
  await press('صحّح الوردية')
  await settled()
  expect(screen.getByText('مطابق')).toBeTruthy()
})

it('tells who may correct a surplus, and nobody else, that it may be a sale that came in after the count', async () => {
  await openedBy('cashier')
  // Taken before the count, so the late payment falls within the shift although it is seeded after
  // closing.
  const createdAt = isoTime()
  // Leaves 20 over, just what the colleague's late sale brings in.
  await count('170')
  const late = { id: 'late', amount: 20_000, createdAt, createdBy: 'basim', createdByName: 'باسم' }
  await act(() => seed({ payments: [...(getData().payments ?? []), aPayment(late)] }))
  await settled()
  expect(screen.getByText('زيادة')).toBeTruthy()
  expect(screen.queryByText(/باسم/)).toBeNull()

  await screen.unmountAsync()
  await continueAsUser()
  await renderAsync(<ShiftScreen />)
  await press(/قد تكون نقدًا قبضه باسم/)
  await fireEventAsync.press(screen.getByRole('switch', { name: 'نقد باسم كان في هذا الدرج' }))
  await press('صحّح الوردية')
  await settled()
  // The detail now goes on after the reading, because the shift is marked as counted with
  // another's cash. The pointer with his name is gone, since nothing is over any more.
  expect(screen.getByText(/^مطابق/)).toBeTruthy()
  expect(screen.queryByText(/باسم/)).toBeNull()
})

// Beside a count of 20, a colleague's 19 is close enough to be named, while 18 is too little and
// 22 too much. Even the exact 20 isn't pointed out if he had a drawer of his own to put it in.
it.each([
  { who: 'took nearly as much', took: 19_000, isTold: true },
  { who: 'took less', took: 18_000, isTold: false },
  { who: 'took more', took: 22_000, isTold: false },
  { who: 'had his own drawer', took: 20_000, hisOwn: true, isTold: false },
])(
  'says beside a surplus whose cash it may be, of a colleague who $who: $isTold',
  async ({ took, hisOwn, isTold }) => {
    // Hours before now: opened 10 ago, paid 5 ago and closed 2 ago, so the payment lies within the
    // shift.
    const [openedAt = '', createdAt, closedAt] = [10, 5, 2].map((hours) =>
      isoTime(Date.now() - hours * 3_600_000),
    )
    const closed = { openedAt, closedAt, followsBooks: true }
    const over = aShift({ ...closed, openedBy: 'ali', counted: 20_000 })
    const his = aShift({ id: 'his', ...closed, openedBy: 'basim', counted: took })
    await openTestBusiness({
      shifts: hisOwn ? [over, his] : [over],
      invoices: [anInvoice()],
      payments: [aPayment({ amount: took, createdAt, createdBy: 'basim', createdByName: 'باسم' })],
    })
    await renderAsync(<ShiftScreen />)
    expect(screen.getByText('زيادة')).toBeTruthy()
    expect(screen.queryAllByText(/قبضه باسم/)).toHaveLength(Number(isTold))
  },
)

it('shows what a cashier missed beside any number of handovers by reps, and whose shift is corrected', async () => {
  const closed = (day: number) => ({ openedAt: `2024-05-0${day}`, closedAt: `2024-05-0${day}T18:00:00.000Z` })
  // One more than a panel shows, and all later than the short shift, which a list shared by both
  // would have pushed out.
  const handovers = Array.from({ length: 9 }, (_, place) =>
    aShift({ id: `h${place}`, openedBy: 'ali', openedByName: 'علي', repCash: true, ...closed(7) }),
  )
  const short = aShift({ openedBy: 'khaled', openedByName: 'خالد', variance: -10_000, ...closed(6) })
  await openTestBusiness({ shifts: [...handovers, short] })
  await renderAsync(<ShiftScreen />)
  expect(screen.getAllByText(/^علي/)).toHaveLength(8)
  await press(/خالد/)
  expect(screen.getByText('تصحيح وردية خالد')).toBeTruthy()
})

// His float of 50 and his own sale of 100 make 150. Neither the owner's sale of 7 nor the owner's
// float of 1 may enter the sum.
it('lets the owner count and close the drawer of a cashier who has left, by its own figures', async () => {
  const { shop } = await openTestBusiness()
  const { uid: khaled } = await continueAs('cashier')
  await openShift({ by: khaled, byName: 'خالد', float: 50_000 })
  const createdAt = isoTime()
  await seed({
    invoices: [anInvoice()],
    payments: [
      aPayment({ id: 'his', amount: 100_000, createdAt, createdBy: khaled }),
      aPayment({ id: 'the-owners', amount: 7_000, createdAt, createdBy: shop }),
    ],
  })
  await continueAsUser()
  await openShift({ by: shop, float: 1_000 })
  await renderAsync(<ShiftScreen />)
  await press(/مفتوحة منذ/)
  // The owner's own open shift has a field with the same label on the page behind, so the search
  // is kept within the sheet.
  const sheet = within(screen.getByLabelText('درج خالد'))
  await fireEventAsync.changeText(sheet.getByLabelText('ما عددته'), '150')
  await fireEventAsync.press(sheet.getByText('احسب الفرق'))
  await settled()
  expect(sheet.getByText('مطابق')).toBeTruthy()
  await fireEventAsync.press(sheet.getByText('إقفال الوردية'))
  await settled()
  expect(screen.queryByText('درج خالد')).toBeNull()
  // Just the cashier's drawer was closed; the owner's own shift goes on.
  expect(getData().shifts?.filter(({ closedAt }) => !closedAt)).toMatchObject([{ openedBy: shop }])
  expect(await auditEvents()).toMatchObject([{ action: 'shift.close', label: 'وردية خالد', by: shop }])

  // His phone shows him who did it, and offers him a new one.
  await screen.unmountAsync()
  await continueAsUser(khaled)
  await renderAsync(<ShiftScreen />)
  // The closer differs from the opener here, so his name follows the reading.
  expect(screen.getByText(/^مطابق · أقفلها /)).toBeTruthy()
  expect(screen.getByRole('button', { name: 'فتح الوردية' })).toBeTruthy()
})

it('shows a cashier no drawer but his own', async () => {
  await openTestBusiness({ shifts: [aShift({ openedBy: 'khaled', openedByName: 'خالد' })] })
  await continueAs('cashier')
  await renderAsync(<ShiftScreen />)
  expect(screen.queryByText('خالد')).toBeNull()
})

it('opens with an empty drawer', async () => {
  await openTestBusiness()
  await renderAsync(<ShiftScreen />)
  // Pressed with nothing typed, which counts as a float of 0.
  await press('فتح الوردية')
  await settled()
  expect(getData().shifts).toMatchObject([{ float: 0 }])
})

it('is closed to those who only read the figures', async () => {
  await openTestBusiness()
  await continueAs('accountant')
  await renderAsync(<ShiftScreen />)
  expect(screen.getByText('الوردية لمن يقف على الصندوق')).toBeTruthy()
})

describe('while a driver carries money', () => {
  const openedAt = isoTime()
  // One order of 15, out with its driver and not yet settled.
  const carried = anOrder({
    ...{ channel: 'delivery', stage: 'out', driverId: 'e:ali', driverName: 'علي', outAt: openedAt, openedAt },
    lines: {
      a: { name: 'شاورما', qty: 1, unitPrice: 15_000, station: 'main', round: 1, addedAt: openedAt },
    },
  })

  async function countShort(role: 'cashier' | 'manager') {
    await openedBy(role)
    // The delivery module is switched on along with the order, so that the screen has a driver's
    // holding to deal with.
    await seed({ settings: { modules: ['pos', 'delivery'] }, orders: [carried] })
    await renderAsync(<ShiftScreen />)
    await settled()
    expect(screen.getAllByText('السائق علي معه طلب واحد بقيمة 15')).toHaveLength(1)
    await fireEventAsync.changeText(screen.getByLabelText('ما عددته'), '40')
    await press('احسب الفرق')
    await settled()
    // While a driver holds money, the closing button has this name in place of the usual one.
    await press('أقفل برمز الموافقة')
    await settled()
  }

  it('asks a manager about it together with what is missing from the drawer', async () => {
    // Neither the 10 that are missing nor the 15 that he carries reach the limit of 20.
    await countShort('cashier')
    expect(screen.getByText('عجز في الدرج')).toBeTruthy()
    // The 10 missing from the drawer and the 15 with the driver are put to the manager as one sum
    // of 25, which is above the limit.
    expect(screen.getByText(/25/)).toBeTruthy()
    expect(isOpen()).toBe(true)
  })

  it('lets a manager decide by himself', async () => {
    await countShort('manager')
    const [question] = openAlerts()
    expect(question?.message).toBe('السائق علي معه طلب واحد بقيمة 15')
    // Answering without a button stands for dismissing the alert, which must count as a no.
    question?.answer()
    await settled()
    expect(isOpen()).toBe(true)

    await press('أقفل برمز الموافقة')
    await settled()
    const [again] = openAlerts()
    // The second button is the one that closes the shift, so the order of the buttons in the
    // question matters here.
    again?.answer(again.buttons[1])
    await settled()
    expect(isOpen()).toBe(false)
  })
})
