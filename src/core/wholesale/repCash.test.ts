/*
 * Checks how much cash a rep still owes, from the journal and from the shifts in which cash was
 * counted. Most tests build a few entries and shifts, call repCashDue, and compare the sum with
 * one worked out by hand. Some then store the result as a handover, or mark a drawer as left in
 * the shop, and ask again, as the entries remembered there must not be owed twice. A property test
 * repeats this over random entries that arrive late, and the last tests cover the list of
 * handovers of a day.
 */
import fc from 'fast-check'
import type { JournalEntry } from '@/core/accounting/journal/journalEntry'
import type { Shift } from '@/core/money/shift'
import { aShift } from '@/core/money/testing/fixtures'
import { aRoute } from '@/core/trade/testing/fixtures'
import { isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { handoversOn, leftInShop, ownDrawersOwed, repCashDue } from './repCash'

const at = (time: string) => `2024-05-07T${time}Z`
/** The local midnight that begins a day of May 2024. */
const midnight = (day: number) => isoTime(new Date(2024, 4, day))
const DAY_START = midnight(7)

/**
 * The time is also the id, so that the entry posted by the count itself can be matched as "shift:"
 * and that time.
 */
const handover = (time: string, fields: Partial<Shift> = {}) =>
  aShift({ id: time, repCash: true, openedBy: 'rep', openedAt: DAY_START, closedAt: at(time), ...fields })

/**
 * Money taken in is a debit of the cash account, money paid out a credit. Without an author the
 * entry counts for every rep.
 */
const entry = (id: string, time: string, net: number, by?: string): JournalEntry => ({
  id,
  source: 'payment',
  sourceId: id,
  date: '2024-05-07',
  at: at(time),
  by,
  memo: '',
  lines: [
    {
      accountId: 'cash',
      accountName: 'الخزينة',
      kind: 'asset',
      debit: Math.max(0, net),
      credit: Math.max(0, -net),
    },
  ],
})

/**
 * The amounts differ in size so that a sum shows which entries went into it: 1 + 20 - 5 + 300 is
 * 316, and the owner's 4,000 must never appear. The last entry is what the count at 11:00 posted,
 * and drops out only once that handover is among the shifts.
 */
const journal = [
  entry('early', '10:00:00.000', 1, 'rep'),
  entry('late', '15:00:00.000', 20, 'rep'),
  entry('spent', '15:30:00.000', -5, 'rep'),
  entry('unsigned', '16:00:00.000', 300),
  entry('others', '16:00:00.000', 4_000, 'owner'),
  entry('shift:11:00:00.000', '11:00:00.000', -50_000, 'rep'),
]

// A handover that lists its entries settles just those, so the early 1 stays owed though it was
// written before the count. One that lists none settles all up to its closing moment, so the 1 is
// gone and 20 - 5 + 300 remain. Either way "from" begins one millisecond after the closing.
it.each([
  { since: 'the start of the day', shifts: [], from: DAY_START, expected: 316 - 50_000 },
  {
    since: 'a handover, with what came late',
    shifts: [handover('11:00:00.000', { countedEntries: ['late'] })],
    from: at('11:00:00.001'),
    expected: 1 - 5 + 300,
  },
  {
    since: 'a handover that remembers no entries',
    shifts: [handover('11:00:00.000')],
    from: at('11:00:00.001'),
    expected: 20 - 5 + 300,
  },
  {
    since: 'the start of the day, whatever others handed over',
    shifts: [
      handover('17:00:00.000', { openedBy: 'another' }),
      handover('17:00:00.000', { repCash: undefined }),
    ],
    from: DAY_START,
    expected: 316 - 50_000,
  },
])('counts his cash from $since', ({ shifts, from, expected }) => {
  expect(repCashDue(journal, shifts, 'rep', DAY_START)).toMatchObject({ from, expected })
})

it('keeps what he took in on earlier days until he hands it over for the first time', () => {
  const earlier = { ...entry('monday', '12:00:00.000', 700, 'rep'), at: '2024-05-02T12:00:00.000Z' }
  // Entries without an author count for every rep, but the first day is sought among his own
  // alone. Otherwise this one would move the start back a year and add 9,000.
  const unsigned = { ...entry('old', '12:00:00.000', 9_000), at: '2023-05-02T12:00:00.000Z' }
  const due = repCashDue([unsigned, earlier, ...journal.slice(0, 3)], [], 'rep', midnight(7))
  expect(due).toMatchObject({ from: midnight(2), expected: 700 + 16, isFirst: true })

  // Stored as a handover, the same ids settle all four entries, so nothing is owed the day after.
  const taken = handover('18:00:00.000', {
    openedAt: due.from,
    countedEntries: due.entries.map(({ id }) => id),
  })
  expect(repCashDue([earlier, ...journal.slice(0, 3)], [taken], 'rep', midnight(8))).toMatchObject({
    expected: 0,
    isFirst: false,
  })
})

describe('a rep who never handed over, and had a till drawer of 700 on the 7th,', () => {
  // One sale falls inside the drawer's hours and one after them. The 5 below also falls inside,
  // but may reach the books after the count.
  const [sold, onTheRoad] = [entry('a', '10:00:00.000', 700, 'rep'), entry('b', '15:00:00.000', 20, 'rep')]
  const late = entry('c', '11:00:00.000', 5, 'rep')
  const drawer = aShift({ openedBy: 'rep', openedAt: at('09:00:00.000'), closedAt: at('14:00:00.000') })
  const routeSince = (day: number) => ({ routes: [aRoute({ repUid: 'rep', createdAt: midnight(day) })] })
  const byManager = { closedBy: 'manager' }

  // All three entries make 725. A first route on the 20th puts the 7th more than a week before it,
  // and nothing was taken since, so 0 is owed. Where the manager's count lists only the 700, the
  // late 5 explains no difference in the drawer and is still owed with the 20. Where it lists
  // nothing, everything within its hours is settled.
  it.each([
    { who: 'closed it himself, is asked for it', closed: {}, work: routeSince(6), expected: 725, offered: 1 },
    { who: 'did so before his first route, too', closed: {}, work: routeSince(8), expected: 725, offered: 1 },
    { who: 'did so without any route, too', closed: {}, work: {}, expected: 725, offered: 1 },
    { who: 'was a cashier for long, is not', closed: {}, work: routeSince(20), expected: 0, offered: 0 },
    {
      who: 'had it counted by the manager, owes what came late',
      closed: { ...byManager, countedEntries: ['a'] },
      work: routeSince(6),
      expected: 25,
      offered: 0,
    },
    {
      who: 'had it counted before he was a rep, or with too many sales to remember, owes what he took after it',
      closed: byManager,
      work: routeSince(8),
      expected: 20,
      offered: 0,
    },
  ])('$who', ({ closed, work, expected, offered }) => {
    const shifts = [{ ...drawer, ...closed }]
    const entries = [sold, late, onTheRoad]
    const due = repCashDue(entries, shifts, 'rep', midnight(21), work)
    expect(due.expected).toBe(expected)
    expect(ownDrawersOwed(shifts, 'rep', due)).toHaveLength(offered)

    // Once a drawer on offer is said to have stayed in the shop, its entries are settled and only
    // the 20 from after it remains. The other cases must give the same sum again.
    const settled = shifts.map((shift) => (offered ? leftInShop(entries, shift) : shift))
    expect(repCashDue(entries, settled, 'rep', midnight(21), work).expected).toBe(offered ? 20 : expected)
  })

  it('is asked for the last drawer only where he had them for long, and nothing tells since when he is a rep', () => {
    const before = { ...entry('old', '10:00:00.000', 9_000, 'rep'), at: '2024-04-20T10:00:00.000Z' }
    // The last drawer opened on the 7th, and the 9,000 is more than a week older, so the count
    // starts on the 7th: 700 + 20.
    expect(repCashDue([before, sold, onTheRoad], [drawer], 'rep', midnight(9)).expected).toBe(720)
  })
})

describe('a seller who never closed a shift, and now is a rep', () => {
  // The loads are grouped by rep and the first is taken as the earliest, which is why the id ends
  // in the day.
  const load = (day: string, repUid = 'rep') => ({ id: `${repUid}_${day}`, repUid, date: day, load: {} })
  const route = (time: string) => aRoute({ repUid: 'rep', createdAt: at(time) })
  const inTheShop = { ...entry('shop', '12:00:00.000', 9_000, 'rep'), at: '2024-04-20T12:00:00.000Z' }
  const onTheRoad = entry('road', '15:00:00.000', 20, 'rep')

  // The earlier of first load and first route decides. Money taken less than 7 days before it
  // moves the start back: a load on 25 April reaches to the 18th, so the 9,000 of the 20th is
  // owed, while one on 7 May reaches only to 30 April. A load on the 10th lies after today, the
  // 9th, so the start is today and nothing is owed.
  it.each([
    { sign: 'his first load', work: { vanLoads: [load('2024-05-07'), load('2024-05-08')] }, expected: 20 },
    { sign: 'his first route', work: { routes: [route('14:00:00.000')] }, expected: 20 },
    {
      sign: 'his first load, where the route is younger',
      work: { vanLoads: [load('2024-04-19')], routes: [route('14:00:00.000')] },
      expected: 9_020,
    },
    { sign: 'today, where he is loaded for tomorrow', work: { vanLoads: [load('2024-05-10')] }, expected: 0 },
    {
      sign: 'ever, where that was in the week before his first load',
      work: { vanLoads: [load('2024-04-25')] },
      expected: 9_020,
    },
    {
      sign: 'ever, where nothing tells when he began',
      work: { vanLoads: [load('2024-05-07', 'another')] },
      expected: 9_020,
    },
  ])('owes what he took since $sign', ({ work, expected }) => {
    expect(repCashDue([inTheShop, onTheRoad], [], 'rep', midnight(9), work).expected).toBe(expected)
  })

  it('owes no more for a shift that he closed long before', () => {
    // A closed till shift sets the start only where neither load nor route does, so here the load
    // of the 7th still decides.
    const tried = handover('', { repCash: undefined, closedAt: '2024-05-01T12:00:00.000Z' })
    const work = { vanLoads: [load('2024-05-07')] }
    expect(repCashDue([inTheShop, onTheRoad], [tried], 'rep', midnight(9), work).expected).toBe(20)
  })
})

it('finds every coin either handed over or still with him, however late his entries arrive', () => {
  /** One thing that he did: when, for how much, and after how many handovers it reached the books. */
  const deed = fc.record({
    minute: fc.nat(59),
    net: fc.integer({ min: -500, max: 900 }),
    arrivesAfter: fc.nat(3),
  })
  fc.assert(
    fc.property(fc.array(deed, { maxLength: 20 }), fc.nat(3), (deeds, handovers) => {
      // The place in the list serves as id, so two deeds with the same minute and amount stay two
      // entries.
      const written = deeds.map(({ minute, net }, place) =>
        entry(`${place}`, `12:${String(minute).padStart(2, '0')}:00.000`, net, 'rep'),
      )
      // Round 0 sees only what arrives at once, and each later round adds more. A deed may be
      // written before a handover and arrive after it.
      const arrived = (round: number) =>
        written.filter((_, place) => (deeds[place]?.arrivesAfter ?? 0) <= round)

      let shifts: readonly Shift[] = []
      // Each round hands over all that is due and remembers the ids behind it. The closing
      // minutes, from 12:20 on, fall among the deeds, so an entry's time alone can't tell whether
      // it was counted.
      for (let round = 0; round < handovers; round++) {
        const { expected, from, entries } = repCashDue(arrived(round), shifts, 'rep', DAY_START)
        const closed = { openedAt: from, expected, countedEntries: entries.map(({ id }) => id) }
        shifts = [...shifts, handover(`12:${20 + round}:00.000`, closed)]
      }
      const left = repCashDue(written, shifts, 'rep', DAY_START).expected
      const taken = sumOf(deeds, ({ net }) => net)
      // An entry counted twice or dropped would break this sum. What arrives after the last
      // handover must turn up in what is left.
      expect(sumOf(shifts, ({ expected = 0 }) => expected) + left).toBe(taken)
    }),
  )
})

it("lists a rep's handovers of a day, newest first", () => {
  const shifts = [
    handover('10:00:00.000'),
    handover('14:00:00.000'),
    handover('16:00:00.000', { openedBy: 'another' }),
  ]
  const idsOn = (day: string) => handoversOn(shifts, day, 'rep').map(({ id }) => id)
  expect([idsOn('2024-05-07'), idsOn('2024-05-08')]).toEqual([['14:00:00.000', '10:00:00.000'], []])
})

it('counts cash that is handed over after midnight for the new day of the phone', () => {
  // Half past midnight by local time. Where the clock is ahead of UTC by more than that, the
  // stored text still bears the date of the 7th, so the day can't be read off its first letters.
  const closedAt = isoTime(new Date(2024, 4, 8, 0, 30))
  const shifts = [handover('night', { closedAt })]
  expect(handoversOn(shifts, '2024-05-08', 'rep')).toEqual(shifts)
})
