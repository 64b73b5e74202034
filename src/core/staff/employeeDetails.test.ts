/*
 * Checks the lines shown for an employee, and how the texts of his form turn back into input.
 */
import { anEmployee } from '@/core/staff/testing/fixtures'
import { employeeExtras, employeeExtrasInput, employeeFacts } from './employeeDetails'

it('tells what is known of an employee, and when he left only once he has', () => {
  // The blank address gives no line, and the end day waits until `active` is false.
  const known = anEmployee({ phone: '0912345678', payDay: 25, address: ' ', endedAt: '2024-03-01' })
  const lines = (employee: typeof known) => employeeFacts(employee).map(({ label, value }) => [label, value])
  const there = [
    ['الهاتف', '0912345678'],
    ['يوم صرف الراتب', 'يوم 25 من كل شهر'],
  ]
  expect(lines(known)).toEqual(there)
  expect(lines({ ...known, active: false })).toEqual([...there, ['غادر في', '01/03/2024']])
})

it.each([
  { typed: '', payDay: undefined },
  { typed: '٢٥', payDay: 25 },
])('reads the pay day "$typed" of a form as $payDay', ({ typed, payDay }) => {
  // An empty note stays as empty text, so the input still names the field.
  expect(employeeExtrasInput({ ...employeeExtras(undefined), payDay: typed })).toMatchObject({
    payDay,
    note: '',
  })
})
