/*
 * Checks how a credit is split into the money of each fund and the rest, and how much of each part
 * is free beside what the projects need.
 */
import { creditParts } from './creditParts'

const fund = (received: number, left = received) => ({ received, returned: 0, settled: 0, left })

const villa = (received: number, left?: number) => ['villa', fund(received, left)] as const
const school = (received: number, left?: number) => ['school', fund(received, left)] as const

describe('creditParts', () => {
  // With two funds, 1,800 less the 1,500 they hold leaves 300 of his own. Villa's spent 300
  // accounts for all that is tied, so those 300 stay free. A credit of 400 caps villa's 1,000, and
  // 800 against 1,800 tied frees nothing.
  it.each([
    {
      credit: 'without a fund, part of it an advance',
      of: 900,
      tied: 200,
      funds: [],
      parts: [[undefined, 900, 700]],
    },
    {
      credit: 'of one fund, partly spent',
      of: 1_000,
      tied: 300,
      funds: [villa(1_000, 700)],
      parts: [['villa', 1_000, 700]],
    },
    {
      credit: 'of two funds, and his own',
      of: 1_800,
      tied: 300,
      funds: [villa(1_000, 700), school(500)],
      parts: [
        [undefined, 300, 300],
        ['villa', 1_000, 700],
        ['school', 500, 500],
      ],
    },
    {
      credit: 'that a sale has eaten into',
      of: 400,
      tied: 0,
      funds: [villa(1_000)],
      parts: [['villa', 400, 400]],
    },
    {
      credit: 'that his other project needs',
      of: 800,
      tied: 1_800,
      funds: [villa(1_000)],
      parts: [['villa', 800, 0]],
    },
    { credit: 'of a fund that owes', of: 50, tied: 0, funds: [villa(0, -80)], parts: [[undefined, 50, 50]] },
  ])('of a credit $credit', ({ of, tied, funds, parts }) => {
    const found = creditParts(of, tied, new Map(funds))
    // Order counts: the rest comes first, without a projectId, then the funds as the map lists
    // them.
    expect(found.map(({ projectId, amount, free }) => [projectId, amount, free])).toEqual(parts)
  })
})
