/*
 * Builds one list from customers, debtors and customers in credit, then checks its order, its
 * filtering, its total and the words under each name. The list tests share the rows made here,
 * while the tests of wording build single items by hand.
 */
import type { DebtorRow } from '@/core/parties/debtors'
import { aCustomer } from '@/core/sales/testing/fixtures'
import {
  type CustomerListItem,
  customerItems,
  customerStanding,
  filterCustomers,
  totalOwed,
} from './customerList'

/**
 * Fixed, so that the days of lateness can be counted out in the cases below.
 */
const TODAY = '2024-05-10'

/**
 * Has no customerId by default, which makes it a debt under a name alone.
 */
const aDebtor = (fields: Partial<DebtorRow>): DebtorRow => ({
  customerName: 'سالم',
  remaining: 10_000,
  invoiceCount: 1,
  overdue: false,
  ...fields,
})

/**
 * Out of name order on purpose of the sorting test; the spaces around one group check that it is
 * trimmed before comparing.
 */
const CUSTOMERS = [
  aCustomer({ id: 'w', name: 'وليد', group: 'جملة' }),
  aCustomer({ id: 'a', name: 'أحمد', phone: '0912345678' }),
  aCustomer({ id: 's', name: 'سالم', group: ' جملة ' }),
  aCustomer({ id: 'b', name: 'بشير' }),
]

/**
 * Two equal debts force the order by name. The id 'deleted' has no customer record, so that debt
 * is dropped from both list and total.
 */
const DEBTORS = [
  aDebtor({ customerId: 's', remaining: 5_000 }),
  aDebtor({ customerId: 'b', remaining: 5_000 }),
  aDebtor({ customerName: 'جار المحل', remaining: 7_000 }),
  aDebtor({ customerId: 'deleted', remaining: 99_000 }),
]

/**
 * A credit arrives as a remaining below zero and is listed with its sign turned, as 2_000.
 */
const IN_CREDIT = [aDebtor({ customerId: 'w', remaining: -2_000 })]

const items = customerItems(CUSTOMERS, DEBTORS, IN_CREDIT)
const namesOf = (listed: typeof items) => listed.map(({ name }) => name)

it('lists the larger debt first, equal ones and those who owe nothing by name', () => {
  expect(namesOf(items)).toEqual(['جار المحل', 'بشير', 'سالم', 'أحمد', 'وليد'])
  // 7_000 + 5_000 + 5_000; the 99_000 of the missing customer is not in it.
  expect(totalOwed(items)).toBe(17_000)
})

it('says of one who paid ahead what he has with the business', () => {
  const inCredit = items.find(({ id }) => id === 'w') as CustomerListItem
  expect(customerStanding(inCredit, TODAY)).toMatchObject({
    balance: { amount: 2_000 },
    words: 'رصيد له',
    tone: 'paid',
  })
})

// Digits typed in Arabic form must find a phone kept in Latin ones, and a debt without a record is
// searched by its name.
it.each([
  { filter: { group: 'جملة', text: '' }, found: ['سالم', 'وليد'], owed: 5_000 },
  { filter: { group: 'جملة', text: ' ول ' }, found: ['وليد'], owed: 0 },
  { filter: { group: '', text: '٠٩١٢٣' }, found: ['أحمد'], owed: 0 },
  { filter: { group: '', text: 'المحل' }, found: ['جار المحل'], owed: 7_000 },
])('finds $found by $filter, and sums up what those owe', ({ filter, found, owed }) => {
  const listed = filterCustomers(items, filter)
  expect(namesOf(listed)).toEqual(found)
  expect(totalOwed(listed)).toBe(owed)
})

// From 7 to 10 May is three days late, while a debt due today is late without a count. A limit of
// 0 is exceeded by any debt, but a debt of exactly 10_000 doesn't exceed a limit of 10_000.
it.each([
  { who: 'owes nothing', words: 'مسدَّد', tone: 'muted' },
  { who: 'owes, not yet late', debtor: aDebtor({ nextDue: '2024-06-01' }), words: 'مستند واحد' },
  {
    who: 'is three days late',
    debtor: aDebtor({ overdue: true, nextDue: '2024-05-07', invoiceCount: 0 }),
    words: 'متأخر 3 أيام',
    tone: 'debt',
  },
  {
    who: 'is late since today',
    debtor: aDebtor({ overdue: true, nextDue: TODAY }),
    words: 'متأخر · مستند واحد',
    tone: 'debt',
  },
  {
    who: 'buys for cash only, and owes',
    customer: aCustomer({ city: 'درنة', creditLimit: 0 }),
    debtor: aDebtor({}),
    words: 'درنة · تجاوز سقف الدين · مستند واحد',
    tone: 'debt',
  },
  {
    who: 'owes exactly his limit',
    customer: aCustomer({ creditLimit: 10_000 }),
    debtor: aDebtor({}),
    words: 'مستند واحد',
  },
])('says of one who $who: $words', ({ customer = aCustomer(), debtor, words, tone = 'muted' }) => {
  expect(customerStanding({ id: customer.id, name: customer.name, customer, debtor }, TODAY)).toMatchObject({
    words,
    tone,
  })
})
