/*
 * Checks the reminders that an app shows about money owed, stock, expiry, bills, quotes, card
 * money and backups. The first group builds those of a single fixed day and compares ids and
 * words. The second checks the plan for thirty days ahead, at the end against `dayByDay`, a slow
 * and plain way of working out the same list from buildReminders. Inputs come from small makers
 * whose defaults each case overrides.
 */
import fc from 'fast-check'

import type { PendingRailItem } from '@/core/money/onTheWay'
import type { NotifySettings } from '@/core/settings/notifications'
import { aProduct } from '@/core/stock/testing/fixtures'
import { addDays } from '@/core/values/days'
import { buildReminders, scheduleReminders } from './buildReminders'
import { dueReminders } from './owed'
import type { LocalReminder, ReminderInputs, ReminderRow, ReminderSettings } from './reminder'

/**
 * Close to the end of a month, so the days counted from it run over into April.
 */
const TODAY = '2026-03-30'
const inDays = (days: number) => addDays(TODAY, days)

const settingsWith = (notify: NotifySettings = {}): ReminderSettings => ({
  decimals: 3,
  currencySymbol: 'د.ل',
  businessType: 'grocery',
  notify,
})

/**
 * Amounts are in thousandths, so a row owes 50 unless told otherwise. It has no due day by default
 * and then brings no reminder of debt.
 */
const aRow = (fields: Partial<ReminderRow> = {}): ReminderRow => ({
  id: 'a',
  type: 'sale',
  total: 50_000,
  remaining: 50_000,
  customerName: 'سالم',
  ...fields,
})

const aCard = (fields: Partial<PendingRailItem> = {}): PendingRailItem => ({
  paymentId: 'p',
  date: TODAY,
  amount: 20_000,
  refund: false,
  ...fields,
})

const said = (reminders: readonly LocalReminder[]) =>
  reminders.map(({ id, title, body }) => [id, title, body])

describe('the reminders of a day', () => {
  // Rows default to none, so a case names only the inputs it is about.
  const ofToday = (inputs: Partial<ReminderInputs>, notify?: NotifySettings) =>
    said(buildReminders({ rows: [], ...inputs }, settingsWith(notify), { today: TODAY }))

  it('tell what is due and what is late, by name or by the number of customers', () => {
    // Today gathers the late 50 and the 50 due now, under one name once the spaces are trimmed. In
    // five days `uncovered` counts in place of `remaining`: 50 + 10 = 60, and the blank name
    // counts as a second customer. An `uncovered` of 0 drops the row, and day 31 is beyond the
    // window.
    const rows = [
      aRow({ dueDate: inDays(-2) }),
      aRow({ id: 'b', dueDate: TODAY, customerName: ' سالم ' }),
      aRow({ id: 'c', dueDate: inDays(5), customerName: ' ' }),
      aRow({ id: 'd', dueDate: inDays(5), uncovered: 10_000 }),
      aRow({ id: 'returned', dueDate: TODAY, uncovered: 0 }),
      aRow({ id: 'later', dueDate: inDays(31) }),
    ]
    expect(ofToday({ rows })).toEqual([
      [`due-${TODAY}`, 'حصّل اليوم', '100 د.ل من سالم.'],
      [`due-${inDays(5)}`, 'يستحق اليوم', '60 د.ل من زبونين.'],
      [`overdue-${TODAY}`, 'فواتير تأخرت', '50 د.ل على سالم، تجاوزت موعدها.'],
    ])
    expect(ofToday({ rows }, { collect: false, overdue: false })).toEqual([])
  })

  it('count as running out what is tracked and down to three', () => {
    // lowStockAt is set to 100 to show that it plays no part here: 3 is reported and 3.5 is not.
    const low = (id: string, stock: number, trackStock = true) =>
      aProduct({ id, name: id, stock, trackStock, lowStockAt: 100 })
    const products = [low('زيت', 3), low('أرز', 3.5), low('خدمة', 0, false)]
    expect(ofToday({ products })).toEqual([[`stock-${TODAY}`, 'صنف قارب على النفاد', 'زيت: 3 فقط.']])
    // Two products share the lowest stock of -1, and the first of them in the list is named.
    expect(ofToday({ products: [...products, low('سكر', -1), low('ملح', -1)] })).toEqual([
      [`stock-${TODAY}`, 'أصناف قاربت على النفاد', '3 أصناف، أقلّها سكر.'],
    ])
  })

  // Each product is named by its position. Thirty days ahead is still told and 31 is not. Of
  // several, the one that ends soonest is named and the others are counted.
  it.each([
    { daysLeft: [-1], body: 'انتهت صلاحية 0.' },
    { daysLeft: [0], body: 'ينتهي 0 اليوم.' },
    { daysLeft: [30, 31], body: 'ينتهي 0 بعد 30 يومًا.' },
    { daysLeft: [9, 2, 4], body: 'ينتهي 1 بعد يومين. وصنفين غيره.' },
  ])('warn of products with $daysLeft days left', ({ daysLeft, body }) => {
    const products = daysLeft.map((days, at) => aProduct({ name: `${at}`, expiresAt: inDays(days) }))
    expect(ofToday({ products })[0]?.[2]).toBe(body)
  })

  it('sum up a day on which something happened, in the evening', () => {
    const today = { sold: 0, collected: 1_500, spent: 0 }
    // No day is passed here, so only the hour and the words are compared, not the id or the date.
    const [reminder] = buildReminders(
      { rows: [], today },
      settingsWith({ dailySummary: true, digestHour: 0 }),
    )
    expect(reminder).toMatchObject({ hour: 20, body: 'بعت 0 د.ل، حصّلت 1.5 د.ل، وصرفت 0 د.ل.' })
    // The summary has to be switched on, and even then a day with nothing but zeros has none.
    expect(ofToday({ today })).toEqual([])
    expect(ofToday({ today: { ...today, collected: 0 } }, { dailySummary: true })).toEqual([])
  })

  it('ask for a backup, and for card money that is late', () => {
    // The refund lowers the sum, 20 - 5 = 15, but is not counted as an operation.
    const cards = [aCard({ date: inDays(-12) }), aCard({ paymentId: 'q', amount: -5_000, refund: true })]
    expect(ofToday({ unbacked: 25, cards })).toEqual([
      [`backup-${TODAY}`, 'خذ نسخة احتياطية', '25 تغييرًا منذ آخر نسخة.'],
      [
        `rail-${TODAY}`,
        'تأخّر استلام مستحقات البطاقات',
        '15 د.ل من عملية واحدة، أقدمها منذ 12 يومًا. إذا استُلمت فسجّل استلامها.',
      ],
    ])
    // One change fewer than 25 asks for no backup, and a card payment of today is not late.
    expect(ofToday({ unbacked: 24, cards: [aCard()] })).toEqual([])
  })

  // A bill due in 10 days with 3 days' notice is told on day 7. A negative notice means the due
  // day itself. Where the day of notice has already passed, the reminder comes today.
  it.each([
    { due: 10, remindDays: 3, on: 7, title: 'فاتورة تستحق قريبًا', when: 'موعدها 09/04/2026' },
    { due: 10, remindDays: -1, on: 10, title: 'فاتورة تستحق اليوم', when: 'موعدها 09/04/2026' },
    { due: 2, remindDays: 3, on: 0, title: 'فاتورة تستحق قريبًا', when: 'موعدها 01/04/2026' },
    { due: -1, remindDays: 0, on: 0, title: 'فاتورة متأخرة', when: 'كان موعدها 29/03/2026' },
  ])('remind of a bill due in $due days, $remindDays ahead', ({ due, remindDays, on, title, when }) => {
    const bill = { billId: 'net', name: 'إنترنت', due: inDays(due), remindDays, amount: '70 د.ل' }
    const [reminder] = buildReminders({ rows: [], bills: [bill] }, settingsWith(), { today: TODAY })
    expect(reminder).toMatchObject({ date: inDays(on), title, body: `إنترنت: 70 د.ل، ${when}.` })
  })

  it('come on the last day of a quote that ends within two days', () => {
    // Quotes ending today or in two days are told, each on its own last day. One that has ended,
    // or ends in three days, is not.
    const quote = (days: number) => aRow({ id: `${days}`, type: 'quote', validUntil: inDays(days) })
    const rows = [-1, 0, 2, 3].map(quote)
    const reminders = buildReminders({ rows }, settingsWith(), { today: TODAY })
    expect(reminders.map(({ id, date }) => [id, date])).toEqual([
      ['quote-0', TODAY],
      ['quote-2', inDays(2)],
    ])
    expect(reminders[0]?.body).toBe('عرضك لـ سالم بـ 50 د.ل.')
  })
})

describe('the reminders of the next thirty days', () => {
  it('add up on each day what is due by then', () => {
    const rows = [aRow({ dueDate: inDays(-1) }), aRow({ id: 'b', dueDate: inDays(5), remaining: 1_000 })]
    const scheduled = scheduleReminders({ rows }, settingsWith({ overdue: false }), { today: TODAY })
    // Today and the thirty days after it, one each, because the unpaid debt is carried along.
    expect(scheduled).toHaveLength(31)
    // The late 50 is still owed on the fifth day, so it is added to the 1 that falls due then.
    // dueReminders, asked just below, gives that day only its own 1.
    expect(said(scheduled)[5]).toEqual([`due-${inDays(5)}`, 'حصّل اليوم', '51 د.ل من سالم.'])
    expect(said(dueReminders(rows, settingsWith(), { today: TODAY }))).toEqual([
      [`due-${TODAY}`, 'حصّل اليوم', '50 د.ل من سالم.'],
      [`due-${inDays(5)}`, 'يستحق اليوم', '1 د.ل من سالم.'],
    ])
  })

  /** Every day worked out alone, and of a later day only the first that falls on it. */
  function dayByDay(inputs: ReminderInputs, settings: ReminderSettings): LocalReminder[] {
    // Keyed by id, so the earliest day that tells a reminder keeps it. The map also keeps the
    // order in which they were found, which the comparison depends on.
    const found = new Map<string, LocalReminder>()
    for (let ahead = 0; ahead <= 30; ahead++) {
      // The day's figures are known for today only, so later days get no summary.
      const [today, figures] = [inDays(ahead), ahead === 0 ? inputs.today : undefined]
      const all = buildReminders({ ...inputs, today: figures }, settings, { today, days: 0 })
      // Today keeps everything it finds, while a later day gives at most one reminder.
      const added = ahead === 0 ? all : all.filter(({ date }) => date === today).slice(0, 1)
      for (const reminder of added) if (!found.has(reminder.id)) found.set(reminder.id, reminder)
    }
    return [...found.values()]
  }

  // Reaches past both ends of the thirty days, so that rows outside the window turn up as well.
  const anyDay = fc.integer({ min: -40, max: 40 }).map(inDays)
  const few = <Value>(value: fc.Arbitrary<Value>) => fc.array(value, { maxLength: 4 })
  // Ids are drawn from very few values so that they often repeat, and the lists are short and may
  // be empty. Cards are handed over oldest first.
  const anyInputs = fc.record({
    rows: few(
      fc
        .record({
          id: fc.constantFrom('a', 'b', 'c'),
          type: fc.constantFrom('sale' as const, 'quote' as const, 'return' as const),
          remaining: fc.constantFrom(0, 5_000),
          dueDate: fc.option(anyDay, { nil: undefined }),
          validUntil: anyDay,
          customerName: fc.constantFrom('سالم', 'هدى', ''),
        })
        .map(aRow),
    ),
    products: few(fc.record({ stock: fc.constantFrom(2, 9), expiresAt: anyDay }).map(aProduct)),
    today: fc.constant({ sold: 1, collected: 2, spent: 3 }),
    unbacked: fc.constantFrom(0, 30),
    cards: fc.option(
      few(anyDay).map((days) => days.sort().map((date) => aCard({ date }))),
      {
        nil: undefined,
      },
    ),
    bills: few(
      fc.record({
        billId: fc.constantFrom('x', 'y'),
        name: fc.constant('ماء'),
        due: anyDay,
        remindDays: fc.nat(5),
        amount: fc.constant('1'),
      }),
    ),
  })
  // With each switch drawn by itself, a day's first reminder can be of any of these sorts.
  const anySwitches = fc.record({
    collect: fc.boolean(),
    overdue: fc.boolean(),
    lowStock: fc.boolean(),
    expiry: fc.boolean(),
    dailySummary: fc.boolean(),
    backup: fc.boolean(),
  })

  it('are what each day would tell by itself', () => {
    fc.assert(
      fc.property(anyInputs, anySwitches, (inputs, notify) => {
        const settings = settingsWith(notify)
        // The order has to agree too, not only the reminders themselves.
        expect(scheduleReminders(inputs, settings, { today: TODAY })).toEqual(dayByDay(inputs, settings))
      }),
      { numRuns: 400 },
    )
  })
})
