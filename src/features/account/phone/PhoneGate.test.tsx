/** The built-in service never requires a phone, so these tests answer in its place. */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { resetBackend, signUp } from '@/platform/local/testing/testBackend'
import { apiFetch } from '@/store/service'
import { AuthProvider } from '@/store/session/session'
import { Text } from '@/ui/text/Text'
import { PhoneGate } from './PhoneGate'

/**
 * Jest lifts the mock factories above the imports and lets them use outer variables only if their
 * names begin with `mock`. It is read at each call, so a test can set it before drawing.
 */
let mockPath = '/home'

jest.mock('expo-router', () => ({ ...jest.requireActual('expo-router'), usePathname: () => mockPath }))
jest.mock('@/store/service')

const GATE = 'أكّد رقم هاتفك'
const REQUIRED = { required: true, suggest: '+218912345678' }
const SENT = { phone: '+218912345678', resendAfter: 30 }

const service = jest.mocked(apiFetch)

/**
 * A body with an `error` key goes out as a refusal with status 400, and one without it as a 200.
 */
const answerOf = (body: object) => new Response(JSON.stringify(body), { status: 'error' in body ? 400 : 200 })

/**
 * Bodies are used up in the order of the calls: the first answers whether a phone is required, the
 * second the request for a code, the third the check of that code.
 */
function answers(...bodies: object[]) {
  for (const body of bodies) service.mockResolvedValueOnce(answerOf(body))
}

/**
 * A short real wait inside `act` lets chained promises and the state they set finish before the
 * test looks at the screen.
 */
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve, 20)))

async function open() {
  render(
    <AuthProvider>
      <PhoneGate>
        <Text>الدفتر</Text>
      </PhoneGate>
    </AuthProvider>,
  )
  // The phone is asked about only once the session reports a signed-in user, so that answer
  // arrives later than the session does. Hence two rounds.
  await settle()
  await settle()
}

async function press(name: string) {
  fireEvent.press(screen.getByRole('button', { name }))
  await settle()
}

const sendCode = () => press('أرسل الرمز على واتساب')

async function typeCode(text: string) {
  fireEvent.changeText(screen.getByLabelText('رمز التأكيد'), text)
  await settle()
}

// The shared phone answer outlives a test and is read again only for a different uid, so each test
// needs a user of its own. The reset of the mock also drops answers that an earlier test left in
// the queue.
beforeEach(async () => {
  mockPath = '/home'
  service.mockReset()
  resetBackend()
  await signUp()
})

it('covers the app until the sixth digit has confirmed the suggested number', async () => {
  answers(REQUIRED, SENT, { phone: SENT.phone })
  await open()
  expect(screen.queryByText('الدفتر')).toBeNull()

  await sendCode()
  expect(screen.getByRole('button', { name: 'إعادة الإرسال بعد 30 ث' })).toBeDisabled()
  // Arabic digits and a space become `123456`, and the sixth digit sends it without a press. The
  // three bodies below are the first question, which has none, the number in its local form, and
  // the code in Latin digits.
  await typeCode('١٢٣ ٤٥٦')
  expect(service.mock.calls.map(([, request]) => request?.body)).toEqual([
    undefined,
    '{"phone":"0912345678"}',
    '{"code":"123456"}',
  ])
  expect(screen.queryByText(GATE)).toBeNull()
  expect(screen.getByText('الدفتر')).toBeOnTheScreen()
})

// A wrong code stays in the field to be mended, even with no attempts left, because the reason is
// still `wrong_code`. An expired one is cleared.
it.each([
  { error: 'wrong_code', attemptsLeft: 2, says: 'الرمز غير صحيح. باقي 2 محاولتان.', kept: '123456' },
  { error: 'wrong_code', attemptsLeft: 0, says: /أخطأت في الرمز مرات كثيرة/, kept: '123456' },
  { error: 'expired', says: /انتهت صلاحية الرمز/, kept: '' },
])('tells of $error with $attemptsLeft attempts left', async ({ says, kept, ...refusal }) => {
  answers(REQUIRED, SENT, refusal)
  await open()
  await sendCode()
  await typeCode('123456')
  expect(screen.getByText(says)).toBeOnTheScreen()
  expect(screen.getByLabelText('رمز التأكيد')).toHaveDisplayValue(kept)
})

it('returns to the code that was sent when another is asked for too soon', async () => {
  answers(REQUIRED, SENT, { error: 'too_soon', retryAfter: 12 })
  await open()
  await sendCode()
  await press('تغيير الرقم')
  await sendCode()
  // The 12 comes from the refusal and takes the place of the 30 that the first sending began with.
  expect(screen.getByRole('button', { name: 'إعادة الإرسال بعد 12 ث' })).toBeDisabled()
})

it.each(['/welcome', '/signin', '/join', '/business-type', '/setup'])(
  "leaves %s, on the newcomer's road, open",
  async (path) => {
    mockPath = path
    answers(REQUIRED)
    await open()
    // The one call proves that the phone was asked about, so it is the path that keeps the gate
    // away.
    expect(service).toHaveBeenCalledTimes(1)
    expect(screen.queryByText(GATE)).toBeNull()
  },
)

it("asks about a user who signs in while another's answer is still on its way", async () => {
  let answerFirst = (_: Response) => {}
  // The first user's answer is held back until the test resolves it by hand; the second call takes
  // `REQUIRED` from the queue.
  service.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
  answers(REQUIRED)
  await open()
  await act(signUp)
  await settle()

  // This answer belongs to the first user. Were it taken for the second one's, the gate would stay
  // away.
  answerFirst(answerOf({ verified: true }))
  await settle()
  expect(screen.getByText(GATE)).toBeOnTheScreen()
})

// The last: a skip lasts for as long as the app runs.
it('lets him go on while WhatsApp is down', async () => {
  answers(REQUIRED, { error: 'wa_disabled' })
  await open()
  await sendCode()
  await press('تابع الآن')
  expect(screen.queryByText(GATE)).toBeNull()
})
