/*
 * Checks how a run of statements reports its progress, and its three endings: the list runs out,
 * the service takes no more, or the caller stops it. The WhatsApp call is a spy, so nothing is
 * sent.
 */
import * as whatsapp from '@/store/webService/whatsapp'
import { type StatementRun, sendStatements } from './sendStatements'

const send = jest.spyOn(whatsapp, 'sendViaWhatsApp')

const PEOPLE = ['a', 'b', 'c'].map((id) => ({ id, name: id.toUpperCase() }))

const refused = (code: string) => ({ ok: false, code, message: `(${code})` }) as const

// Clears the one-time answers of the test before, then lets each send succeed unless a test queues
// a refusal first.
beforeEach(() => send.mockReset().mockResolvedValue({ ok: true, id: 'm' }))

it('goes on after a customer who cannot be reached, and tells how far it is', async () => {
  send.mockResolvedValueOnce(refused('no_number'))
  const reports: StatementRun[] = []
  const run = await sendStatements(
    PEOPLE,
    (report) => reports.push(report),
    () => false,
  )
  expect(run).toEqual({ of: 3, done: 3, sent: 2, failures: ['A: (no_number)'], isFinished: true })
  // The first 0 comes before any send, and the last 3 is the closing report, so three customers
  // give five reports.
  expect(reports.map(({ done }) => done)).toEqual([0, 1, 2, 3, 3])
})

it('ends where the service takes no more', async () => {
  send.mockResolvedValueOnce({ ok: true, id: 'm' }).mockResolvedValueOnce(refused('cap'))
  const run = await sendStatements(
    PEOPLE,
    () => {},
    () => false,
  )
  // The refused customer is not counted as done, and the third is never tried.
  expect(run).toMatchObject({ done: 1, sent: 1, isFinished: true, stopped: '(cap)' })
  expect(send).toHaveBeenCalledTimes(2)
})

it('stops when it is told to, after the one in hand', async () => {
  let isStopped = false
  const run = await sendStatements(
    PEOPLE,
    ({ sent }) => (isStopped = sent === 1),
    () => isStopped,
  )
  expect(run).toMatchObject({ sent: 1, isFinished: true })
})
