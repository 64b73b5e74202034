/*
 * Covers the two decisions about a user with several businesses: which one to open, and which one
 * to suggest while he is in his own. Both tests share one list of other businesses, and each case
 * overrides only the facts it is about. The same list gives different winners, because the two
 * functions break ties differently.
 */
import { decideOpening, guardTarget, type ShopUsage } from './opening'

const usage = (invoices: number, products = 0, customers = 0): ShopUsage => ({
  invoices,
  products,
  customers,
})

/**
 * Two entries tie at 6 invoices and 4 products. decideOpening then prefers the later joinedAt, so
 * 'busiest' wins; 'fewer products' loses on 2 against 4 before its customer counts, and 'unread'
 * ranks last.
 */
const others = [
  { uid: 'unread', joinedAt: '2026-03-01' },
  { uid: 'fewer products', usage: usage(6, 2, 1), joinedAt: '2026-03-01' },
  { uid: 'joined earlier', usage: usage(6, 4), joinedAt: '2026-01-01' },
  { uid: 'busiest', usage: usage(6, 4), joinedAt: '2026-02-01' },
]

describe('decideOpening', () => {
  it.each([
    { user: 'who only tried his own', facts: {}, opening: { kind: 'open', uid: 'busiest' } },
    {
      user: 'whose remembered business is gone',
      facts: { remembered: 'gone' },
      opening: { kind: 'open', uid: 'busiest' },
    },
    { user: 'who is in another already', facts: { remembered: 'unread' }, opening: { kind: 'stay' } },
    { user: 'who has decided', facts: { decided: true }, opening: { kind: 'stay' } },
    { user: 'whose own could not be read', facts: { own: undefined }, opening: { kind: 'stay' } },
    { user: 'without others', facts: { others: [] }, opening: { kind: 'stay' } },
    {
      user: 'who works in his own',
      facts: { own: usage(6) },
      opening: { kind: 'ask', uids: ['own', ...others.map(({ uid }) => uid)] },
    },
  ])('for a user $user', ({ facts, opening }) => {
    // The facts are spread last, so even an explicit undefined replaces the default. Five invoices
    // still count as nearly unused; six do not, and the user is asked.
    expect(decideOpening({ ownUid: 'own', own: usage(5), others, ...facts })).toEqual(opening)
  })
})

describe('guardTarget', () => {
  it.each([
    { when: 'another is busier: the first of equals', facts: {}, target: 'joined earlier' },
    {
      when: 'none has more invoices',
      facts: { others: [{ uid: 'same', usage: usage(5, 6) }] },
      target: undefined,
    },
    { when: 'his own is in use', facts: { own: usage(6) }, target: undefined },
    { when: 'he has waved it away', facts: { dismissed: true }, target: undefined },
    { when: 'he is not in his own', facts: { ownOpen: false }, target: undefined },
  ])('when $when', ({ facts, target }) => {
    // guardTarget compares usage alone and the sort is stable, so the tied entry listed first
    // wins. It needs strictly more invoices: 5 against 5 suggests nothing, whatever the products.
    expect(guardTarget({ ownOpen: true, own: usage(5), others, dismissed: false, ...facts })).toBe(target)
  })
})
