/*
 * Checks how noticeOf turns the results of attaching into one notice or none. Each row of the
 * table pairs a set of results with the exact notice expected.
 */
import type { AttachResult } from '@/books/attachments/attachFiles'
import { noticeOf } from './attachNotice'

const sent: AttachResult = { ok: true, id: '1', status: 'ready' }
const waiting: AttachResult = { ok: true, id: '2', status: 'pending' }
const refused: AttachResult = { ok: false, name: 'عقد.pdf', reason: 'كبير.' }

/**
 * Written out again and not imported, so a change of wording in the code fails here.
 */
const ONE_WAITS = 'حُفظ المرفق على هذا الجهاز، ويُرفع حين يعود الاتصال.'
const MANY_WAIT = 'حُفظت المرفقات على هذا الجهاز، وتُرفع حين يعود الاتصال.'

// Problems come before the line about waiting, and a single problem makes the tone 'debt'. A
// refusal without a name gives its bare reason, with no colon before it.
it.each([
  { files: 'that were all sent', results: [sent, sent], notice: undefined },
  { files: 'of which one waits', results: [sent, waiting], notice: { tone: 'warn', lines: [ONE_WAITS] } },
  { files: 'that wait', results: [waiting, waiting], notice: { tone: 'warn', lines: [MANY_WAIT] } },
  {
    files: 'refused and waiting',
    results: [waiting, refused],
    notice: { tone: 'debt', lines: ['عقد.pdf: كبير.', ONE_WAITS] },
  },
  {
    files: 'without a name, and refused by the service',
    results: [
      { ...refused, name: '' },
      { ...sent, status: 'failed' as const, reason: 'امتلأت.' },
    ],
    notice: { tone: 'debt', lines: ['كبير.', 'امتلأت.'] },
  },
])('tells what became of files $files', ({ results, notice }) => {
  expect(noticeOf(results)).toEqual(notice)
})
