/*
 * Checks the arithmetic of a swipe without a gesture or a rendered row: first where the row stands
 * under the finger and whether a full swipe is armed, then where it comes to rest. Leads are
 * positive towards the leading side.
 */
import type { RowAction } from './rowRecord'
import { followFinger, restingLead, sideOf } from './swipeRules'

const action: RowAction = { key: 'call', label: 'اتصال', icon: 'phone-calling', onPress: () => {} }

const leadingOnly = { leading: sideOf([action, action]), trailing: sideOf([]) }
const carefulTrailing = { leading: sideOf([]), trailing: sideOf([{ ...action, full: false }]) }

it.each([
  { drag: 'short of a full swipe', pulled: 224, sides: leadingOnly, lead: 224, isArmed: false },
  { drag: 'past it', pulled: 225, sides: leadingOnly, lead: 225, isArmed: true },
  { drag: 'towards no actions', pulled: -400, sides: leadingOnly, lead: -50, isArmed: false },
  {
    drag: 'over an action that must be tapped',
    pulled: -400,
    sides: carefulTrailing,
    lead: -400,
    isArmed: false,
  },
])('a drag $drag', ({ pulled, sides, lead, isArmed }) => {
  // Every case passes 400 here. A pull of 224 is not yet armed and 225 is, while a pull of -400
  // with no trailing actions moves the row only to -50.
  expect(followFinger(pulled, sides, 400)).toEqual({ lead, isArmed })
})

it.each([
  { release: 'at half the panel', lead: 78, speed: 0, sides: leadingOnly, rest: 0 },
  { release: 'early but fast', lead: 30, speed: 700, sides: leadingOnly, rest: 156 },
  { release: 'flung back', lead: 150, speed: -5_000, sides: leadingOnly, rest: 0 },
  { release: 'on the trailing side', lead: -40, speed: 0, sides: carefulTrailing, rest: -78 },
])('a row let go $release rests at $rest', ({ lead, speed, sides, rest }) => {
  // Two actions make a panel of 156. Exactly half of it, 78, still closes, while -40 is past half
  // of a single 78 and opens.
  expect(restingLead(lead, speed, sides)).toBe(rest)
})
