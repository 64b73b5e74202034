/*
 * Checks the text for a refused PIN, row by row, from a service code and its extra fields. The
 * first `locked` row builds its time from today's date, because only then is the day left out of
 * the text.
 */
import { isoDay } from '@/core/values/days'
import { ServiceError } from '@/store/webService/askService'
import { approvalError } from './approvalErrors'

it.each([
  ['wrong_pin', { left: 2 }, 'الرمز غير صحيح. باقي محاولتين قبل أن يُقفل.'],
  ['wrong_pin', {}, 'الرمز غير صحيح، وأُقفل هذا الرمز مؤقتًا بعد محاولات خاطئة كثيرة.'],
  ['locked', { until: `${isoDay()}T09:05:00` }, /، حتى الساعة 09:05\. اختر/],
  ['locked', { until: '2020-03-01T09:05:00' }, /، حتى 01\/03\/2020 الساعة 09:05\. اختر/],
  ['locked', {}, /كثيرة\. اختر/],
  ['500', {}, 'تعذّر التحقق من الرمز. حاول مجددًا.'],
])('says what %s %j means', (code, fields, text) => {
  expect(approvalError(new ServiceError(code, fields)).text).toMatch(text)
})
