/*
 * Runs employeeRecord on small inputs and checks the row it returns. One table follows the last
 * day as `active` changes against the stored row; the other compares a whole new row strictly, so
 * a key left behind with undefined would fail.
 */
import { anEmployee } from '@/core/staff/testing/fixtures'
import { employeeRecord } from './employee'

const today = '2024-05-07'
const now = '2024-05-07T10:00:00.000Z'
const input = { name: ' خالد ', salary: 900_000 }
/**
 * His end day differs from `today`, so a result shows whether the stored day was kept or a new one
 * set.
 */
const gone = anEmployee({ active: false, endedAt: '2024-03-01' })

it.each([
  { who: 'is let go', stored: anEmployee(), active: false, endedAt: today },
  { who: 'has left and is saved again', stored: gone, active: undefined, endedAt: '2024-03-01' },
  { who: 'comes back', stored: gone, active: true, endedAt: undefined },
  { who: 'is entered as inactive', stored: undefined, active: false, endedAt: undefined },
])('gives one who $who the last day $endedAt', ({ stored, active, endedAt }) => {
  expect(employeeRecord('id', { ...input, active }, stored, today, now).endedAt).toBe(endedAt)
})

it.each([
  { payDay: 28.4, kept: { payDay: 28 } },
  { payDay: 29, kept: {} },
  { payDay: 0, kept: {} },
])('starts a new employee today, with the pay day $payDay as $kept', ({ payDay, kept }) => {
  // The blank title leaves no key. 28.4 becomes 28, while 29 and 0 lie outside 1 to 28 and are
  // dropped.
  expect(employeeRecord('id', { ...input, payDay, title: ' ' }, undefined, today, now)).toStrictEqual({
    id: 'id',
    name: 'خالد',
    salary: 900_000,
    startedAt: today,
    active: true,
    createdAt: now,
    ...kept,
  })
})
