/*
 * Pins the words, labels and targets that a logged message is shown with. Each case lays a few
 * fields over a plain sent message, so only the fields under test decide the result. Codes such as
 * "constructor" stand among the reasons because a lookup must not find what objects inherit.
 */
import { waSendErrorText, waSkipReason } from './sending'
import { type WaMessage, waMessageLabel, waMessageTarget, waStatus } from './waMessage'

const aMessage = (fields: Partial<WaMessage>): WaMessage => ({
  id: 'm',
  at: '2026-03-01T08:00:00.000Z',
  status: 'sent',
  ...fields,
})

// Being held outranks the status: the second row has failed, yet it reads as waiting and stays
// neutral.
it.each([
  { message: { held: true, heldReason: 'paused' }, text: 'بانتظار استئناف رقمك', tone: 'neutral' },
  { message: { held: true, status: 'failed' }, text: 'بانتظار إعادة الربط', tone: 'neutral' },
  { message: { status: 'failed' }, text: 'تعذّر الإرسال', tone: 'debt' },
  { message: { status: 'skipped', error: 'cap' }, text: 'لم تُرسل: بلغ الحد الشهري', tone: 'muted' },
  { message: { status: 'skipped', error: 'constructor' }, text: 'لم تُرسل', tone: 'muted' },
])('says "$text"', ({ message, text, tone }) => {
  expect(waStatus(aMessage(message))).toEqual({ text, tone })
})

// The first two rows carry both a document and a template, and `manual` alone decides which one
// names them.
it.each([
  { message: { manual: true, docKind: 'fund', template: 'dueReminder' }, label: 'كشف العهدة' },
  { message: { docKind: 'invoice', template: 'dueReminder' }, label: 'تذكير بالاستحقاق' },
  { message: { docKind: 'workorder' }, label: 'تذكرة صيانة' },
  { message: { manual: true, docKind: 'order', template: 'new' }, label: 'رسالة' },
])('names a message "$label"', ({ message, label }) => {
  expect(waMessageLabel(aMessage(message))).toBe(label)
})

// A statement can open by its customer when it has no `docId`; an invoice cannot, since a
// customer's id finds no invoice.
it.each([
  { message: { docKind: 'quote', docId: 'q' }, target: { kind: 'invoice', id: 'q' } },
  { message: { docKind: 'receipt', docId: 'p' }, target: { kind: 'receipt', id: 'p' } },
  { message: { docKind: 'statement', customerId: 'c' }, target: { kind: 'statement', id: 'c' } },
  { message: { docKind: 'invoice', customerId: 'c' }, target: undefined },
  { message: { docKind: 'fund', docId: 'f' }, target: undefined },
])('opens what a message about a $message.docKind is about', ({ message, target }) => {
  expect(waMessageTarget(aMessage(message))).toEqual(target)
})

it('explains a refusal by its own sentence, by why it was passed over, or in general', () => {
  expect(waSendErrorText('cap')).toContain('لهذا الشهر')
  expect(waSendErrorText('opted_out')).toContain(waSkipReason('opted_out'))
  // An unknown code and the name of an inherited method must end in the same general sentence.
  expect(waSendErrorText('http_500')).toBe(waSendErrorText('toString'))
})
