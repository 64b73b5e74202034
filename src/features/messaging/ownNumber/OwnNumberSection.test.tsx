/*
 * Renders the whole section with a made-up state and checks what it offers at each stage of a
 * link. `show` lays overrides on a complete number and pairing, so each test names only what
 * matters to it. The calls to the service are replaced by spies, and the mocks in `own` reveal
 * whether an answer was stored directly or led to a refresh.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import type { WaOwnNumber, WaOwnPairing, WaOwnState } from '@/core/messaging/ownNumber/ownNumber'
import * as service from '@/store/webService/ownNumber'
import { OwnNumberSection } from './OwnNumberSection'

/**
 * A connected number that was linked before. Setting `linkedAt` to null makes it one that never
 * was.
 */
const NUMBER: WaOwnNumber = {
  status: 'connected',
  phone: '+218910000000',
  method: 'code',
  linkedAt: '2026-03-20T12:00:00Z',
  lastSeen: null,
  disconnectedAt: null,
  paused: false,
  settings: { dailyCap: 60, scenarios: {} },
  today: 0,
  held: 0,
}

const PAIRING: WaOwnPairing = {
  method: 'code',
  code: 'ABCD1234',
  expiresAt: '',
  ttlMs: 100_000,
  round: 0,
  expired: false,
  renews: true,
}

/**
 * Shared by all the tests. The recorded calls are cleared before each one, so the checks on
 * `refresh` and `set` see only their own test.
 */
const own = { set: jest.fn(), refresh: jest.fn(async () => undefined) }

/**
 * A null number stays null rather than becoming the default one. `at` is the present moment, so
 * the time left starts at the full `ttlMs`.
 */
function show(number: Partial<WaOwnNumber> | null, pairing?: Partial<WaOwnPairing>) {
  const state: WaOwnState = {
    available: true,
    number: number && { ...NUMBER, ...number },
    caps: { day: 20, hour: 6, warmingUp: true },
    pairing: pairing && { ...PAIRING, ...pairing },
  }
  render(<OwnNumberSection own={{ ...own, state, at: Date.now() }} />)
}

const button = (name: string) => screen.getByRole('button', { name })
const press = (name: string) => fireEvent.press(button(name))

beforeEach(() => jest.clearAllMocks())
afterEach(() => jest.restoreAllMocks())

it.each([
  { of: 'no number', number: null, texts: [/^نحن لا نقرأ/], main: 'اربط رقمك' },
  {
    of: 'one that was never linked and has no code',
    number: { status: 'pending', linkedAt: null },
    texts: [/^نحن لا نقرأ/, 'بانتظار الربط'],
    main: 'اطلب رمزًا جديدًا',
  },
  {
    of: 'one that lost its link',
    number: { status: 'disconnected' },
    texts: ['لا يُرسل شيء من رقم آخر.', 'افصل الرقم'],
    main: 'أعد الربط',
  },
] as const)('offers for $of what comes next', ({ number, texts, main }) => {
  show(number)
  for (const text of texts) expect(screen.getByText(text)).toBeOnTheScreen()
  expect(button(main)).toBeOnTheScreen()
  // The caps in `show` say the number is warming up, yet the note must stay away, since none of
  // these numbers is connected.
  expect(screen.queryByText(/^رقم مربوط حديثًا/)).toBeNull()
})

// Zero time left means an ended code. The first row renews by itself and offers no button, the
// second offers the main button, and the third is still running and offers the small link of the
// same name.
it.each([
  { ttlMs: 0, renews: true, news: 0, says: 'انتهت صلاحية الرمز. نجهّز رمزًا جديدًا…' },
  { ttlMs: 0, renews: false, news: 1, says: 'انتهت صلاحية الرمز. اطلب رمزًا جديدًا.' },
  { ttlMs: 90_000, renews: false, news: 1, says: 'ABCD-1234' },
])('asks for a new code only where none comes by itself ($says)', ({ news, says, ...pairing }) => {
  show({ status: 'pending' }, pairing)
  expect(screen.getByText(new RegExp(says))).toBeOnTheScreen()
  expect(screen.queryAllByRole('button', { name: 'رمز جديد' })).toHaveLength(news)
})

it('asks for the phone before a code takes the place of a picture', async () => {
  const change = jest.spyOn(service, 'switchWaOwnMethod').mockResolvedValue({ ok: true, linked: true })
  // The empty phone replaces the default one, so neither the pairing nor the number knows a phone
  // and the card has to open the sheet first.
  show({ status: 'pending', phone: '' }, { method: 'qr', code: undefined })
  press('استخدم رمز الربط بدلًا من ذلك')
  expect(change).not.toHaveBeenCalled()
  // The sheet was opened to leave the QR behind, so it must not offer one.
  expect(screen.queryByText('أو اعرض رمز QR لمسحه من هاتف آخر')).toBeNull()

  // The spaces around the number check that it is trimmed before it is sent.
  fireEvent.changeText(screen.getByPlaceholderText(/^09/), ' 0910000000 ')
  await act(async () => press('احصل على رمز الربط'))
  expect(change).toHaveBeenCalledWith({ method: 'code', phone: '0910000000' })
  // It was linked meanwhile: only the whole state tells how.
  expect(own.refresh).toHaveBeenCalled()
  // Storing this answer would have kept the old pairing on show, as it brings no new state with
  // it.
  expect(own.set).not.toHaveBeenCalled()
})

it('says why there is no code, and keeps what was typed', async () => {
  // `as const` keeps `ok` as the literal false, which the type of a refusal needs.
  const refusal = { ok: false, code: 'bad_phone', message: 'رقم ناقص' } as const
  jest.spyOn(service, 'linkWaOwn').mockResolvedValue(refusal)
  show({ status: 'connected' })
  press('أعد الربط')
  // The stored '+218910000000' appears in its local form.
  expect(screen.getByDisplayValue('0910000000')).toBeOnTheScreen()
  await act(async () => press('احصل على رمز الربط'))
  expect(screen.getByText('رقم ناقص')).toBeOnTheScreen()
  // A refusal must leave the sheet open, since closing it would unmount the field and lose the
  // text.
  expect(screen.getByDisplayValue('0910000000')).toBeOnTheScreen()
})
