/*
 * Checks that editedOnto carries only the counter's edits onto a ticket that has changed since the
 * form was opened.
 */
import { editedOnto } from '@/core/records/unchanged'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { intakeInputOf, openIntake } from './intakeForm'

it('leaves on a ticket what the workshop wrote there while the counter mended a phone number', () => {
  const stored = aWorkOrder({ condition: 'سليم', estimate: 50_000, promisedOn: '2024-05-09' })
  const { promisedOn: _dropped, ...rest } = stored
  // The workshop's version has a new condition and estimate and no promised day; the opening form
  // below still comes from the older ticket.
  const now = { ...rest, condition: 'خدش في الظهر', estimate: 90_000 }
  const opening = openIntake(stored, 3)
  const form = editedOnto(openIntake(now, 3), { ...opening, phone: '0912345678', note: 'مستعجل' }, opening)
  expect(intakeInputOf(form, now, 3)).toMatchObject({
    id: stored.id,
    customerPhone: '0912345678',
    note: 'مستعجل',
    condition: 'خدش في الظهر',
    estimate: 90_000,
    promisedOn: undefined,
  })
})
