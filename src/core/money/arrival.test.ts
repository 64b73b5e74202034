/*
 * Checks how a payout is matched to the oldest pending items, when the match is doubted or
 * refused, and how it is worded. Amounts are in thousandths of a dinar, so 300,000 is shown as
 * 300. Proposals choose the items themselves, while the drafts near the end test a selection
 * already made.
 */
import { aPendingItem } from '@/core/money/testing/fixtures'
import { arrivalSentence, daysPhrase, leftSentence, proposeArrival, settlementDraft } from './arrival'
import { appRail } from './rails'

/** One item a day from the first of June, in whole dinars. */
const items = (...amounts: number[]) =>
  amounts.map((amount, at) => aPendingItem({ date: `2024-06-0${at + 1}`, amount: amount * 1_000 }))

/**
 * The running gross is 100,000, then 300,000, then 600,000. At 2% the middle one should land as
 * 294,000, the figure that the cases below move around.
 */
const pending = items(100, 200, 300)
const today = '2024-06-10'
const wasel = appRail({ id: 'app-wasel', label: 'واصل' })

describe('proposeArrival', () => {
  it('covers the oldest items whose usual landing is nearest, and says so', () => {
    // The day keeps the third item out of the match, but it still counts as left.
    const proposal = proposeArrival(pending, 294_000, 0.02, { on: '2024-06-02' })
    expect(proposal).toMatchObject({ gross: 300_000, fee: 6_000, usual: true, warnings: [] })
    expect(arrivalSentence(proposal, { today })).toBe(
      'يغطي هذا المبلغ مبيعات من 1 إلى 2 يونيو بقيمة 300، وعمولة البنك 6 (2%).',
    )
    expect(leftSentence(proposal)).toBe('المتبقي قيد التحصيل: 300 من عملية واحدة.')
  })

  it('counts an app’s orders without its refunds', () => {
    // The running gross goes 100, 80, 130, 200, and only the last reaches what landed. The refund
    // lies inside that run, so four items are covered but three orders are named.
    const proposal = proposeArrival(items(100, -20, 50, 70), 200_000, 0, { rail: wasel })
    expect(arrivalSentence(proposal, { today, rail: wasel })).toBe(
      'يغطي هذا المبلغ 3 طلبات من 1 إلى 4 يونيو بقيمة 200 بعد خصم الرواجع، دون عمولة.',
    )
    expect(leftSentence(proposal, 3, wasel)).toBe('لا يتبقى شيء قيد التحصيل.')
  })

  it('takes the fewer items of two equally near runs', () => {
    // One item and all three both come to 100,000. A longer run must be strictly nearer to replace
    // a shorter one.
    expect(proposeArrival(items(100, 50, -50), 98_000, 0.02).covered).toHaveLength(1)
  })

  const advice = 'تأكّد من المبلغ، أو اضغط «عدّل» واختر المبيعات بنفسك.'
  // With 294,000 expected, 292,500 is 1,500 short and still usual, while one unit less is not. At
  // 595,000 only the run of all three is large enough, so the warning points to an unrecorded sale
  // and not to the fee.
  it.each([
    { fee: 'at the edge of the slack', landed: 292_500, warnings: [] },
    {
      fee: 'just past it',
      landed: 292_499,
      warnings: [`عمولة البنك هذه المرة 2.5%، والمعتاد 2%. ${advice}`],
    },
    {
      fee: 'too low',
      landed: 299_000,
      warnings: [`عمولة البنك هذه المرة 0.33% فقط، والمعتاد 2%. ${advice}`],
    },
    {
      fee: 'too low for all there is',
      landed: 595_000,
      warnings: [
        'المبلغ المستلم أكثر من المتوقع لكل ما هو قيد التحصيل. قد تكون هناك عملية بيع بالبطاقة لم تُسجَّل.',
      ],
    },
  ])('judges a fee $fee', ({ landed, warnings }) => {
    const proposal = proposeArrival(pending, landed, 0.02)
    expect([proposal.usual, proposal.warnings, proposal.blocking]).toEqual([
      !warnings.length,
      warnings,
      undefined,
    ])
  })

  // The order of the checks shows here: with nothing pending and no amount typed, the empty list
  // is what gets reported.
  it.each([
    {
      when: 'nothing is on the way',
      from: [],
      landed: 0,
      on: today,
      left: 0,
      blocking: /^لا توجد مستحقات.*\.$/,
    },
    {
      when: 'all is younger',
      from: pending,
      landed: 1,
      on: '2024-05-31',
      left: 600_000,
      blocking: /^لا توجد مبيعات/,
    },
    {
      when: 'no amount is typed',
      from: pending,
      landed: 0,
      on: today,
      left: 600_000,
      blocking: /^اكتب المبلغ/,
    },
    {
      when: 'all is refunds',
      from: items(-5),
      landed: 1,
      on: today,
      left: -5_000,
      blocking: /^كل ما هو قيد/,
    },
    {
      when: 'too much landed',
      from: pending,
      landed: 301_000,
      on: '2024-06-02',
      left: 300_000,
      blocking: /301 .*\(300\).* سجّلها /,
    },
  ])('blocks when $when', ({ from, landed, on, left, blocking }) => {
    const proposal = proposeArrival(from, landed, 0.02, { on })
    expect(proposal.blocking).toMatch(blocking)
    // A refusal covers nothing and leaves the whole sum, except when too much landed: that one
    // still takes off the two items up to the day, leaving 300,000.
    expect(proposal.left.total).toBe(left)
  })
})

// The limit is three times the usual rate, here 6%. A fee of 7,000 on 100,000 is 7% and warns; 5%
// passes silently.
it.each([
  { chosen: [], landed: 1, problem: 'اختر العمليات', blocking: true },
  { chosen: [-5], landed: 1, problem: 'المحدَّد كله رواجع', blocking: true },
  { chosen: [100], landed: 0, problem: 'اكتب المبلغ', blocking: true },
  { chosen: [100], landed: 100_001, problem: 'المبلغ المستلم أكبر', blocking: true },
  { chosen: [100], landed: 93_000, problem: 'عمولة البنك أعلى', blocking: false },
  { chosen: [100], landed: 95_000, problem: undefined, blocking: false },
])('tests a selection of $chosen against $landed', ({ chosen, landed, problem, blocking }) => {
  const check = settlementDraft(items(...chosen), landed, 0.02)
  // Only the opening words are compared. Where no problem is expected, `slice` gets no end and
  // keeps the whole text, so an unexpected problem still fails.
  expect([check.problem?.slice(0, problem?.length), check.blocking]).toEqual([problem, blocking])
})

// The year is left out only when both days fall in the year of `today`; a run across New Year
// names both.
it.each([
  ['2024-06-03', '2024-06-03', 'يوم 3 يونيو'],
  ['2023-06-01', '2023-06-03', 'من 1 إلى 3 يونيو 2023'],
  ['2024-05-30', '2024-06-02', 'من 30 مايو إلى 2 يونيو'],
  ['2023-12-30', '2024-01-02', 'من 30 ديسمبر 2023 إلى 2 يناير 2024'],
])('words the days from %s to %s', (from, to, phrase) => {
  expect(daysPhrase(from, to, today)).toBe(phrase)
})
