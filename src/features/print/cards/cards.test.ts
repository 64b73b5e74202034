/*
 * Runs the real path from a card's stored request to the finished print job, and replaces only the
 * last steps: sharing, saving and the writing of workbook bytes. Jobs that would be shared are
 * collected in one list, from which each test takes its own. Refusals are compared as the sentence
 * a user would read, so the tests cover the choice of error and its wording together.
 */
import { DocumentError, documentErrorMessage } from '@/core/attachments/documentErrors'
import { docRef } from '@/core/records/attachment'
import { aCustomer, anInvoice, aPayment, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import type { PrintJob } from '@/features/print/resolvePrint'
import { saveFile } from '@/platform/device/saveFile'
import { publishData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { asCardError, storedDocumentOf } from './cardDocuments'
import { type GeneratedDocument, renderGenerated } from './renderGenerated'

const shared: PrintJob[] = []

// Catches the job where it would leave the app, so its paper, target and document can be looked
// at.
jest.mock('@/features/print/shareJob', () => ({ shareJob: async (job: PrintJob) => shared.push(job) }))
jest.mock('@/platform/device/saveFile', () => ({ saveFile: jest.fn() }))
jest.mock('@/platform/workbook', () => ({
  ...jest.requireActual('@/platform/workbook'),
  sheetsToXlsx: async () => new Uint8Array(1),
}))

const OWNER = capabilitiesOf('owner')
const CASHIER = capabilitiesOf('cashier')

/**
 * Takes the job off the list again, so that none is left for the next call. Where nothing was
 * shared, all three fields are undefined.
 */
const made = async (wanted: GeneratedDocument, can = OWNER) => {
  await renderGenerated(wanted, can)
  const job = shared.pop()
  return { paper: job?.paper, target: job?.target, doc: job?.doc }
}

/**
 * Gives 'made' on success, so a request that should have been refused fails the comparison instead
 * of passing unnoticed.
 */
const refusalOf = (wanted: GeneratedDocument, can = OWNER) =>
  renderGenerated(wanted, can).then(
    () => 'made',
    (error: unknown) => documentErrorMessage(asCardError(error)),
  )

beforeEach(() =>
  openTestBusiness({
    settings: { paper: '80mm' },
    customers: [aCustomer({ id: 'c', name: 'خالد' })],
    suppliers: [aSupplier({ id: 's', name: 'النور' })],
    invoices: [
      anInvoice({ id: 'old', number: '1', customerId: 'c', date: '2024-01-10', total: 50_000 }),
      anInvoice({ id: 'late', number: '3' }),
      anInvoice({ id: 'new', number: '2', customerId: 'c', date: '2024-03-10', total: 20_000 }),
    ],
    payments: [aPayment({ invoiceId: 'new', amount: 5_000, date: '2024-03-11' })],
    purchases: [aPurchase({ supplierId: 's', date: '2024-03-01' })],
  }),
)

it('makes an invoice on the paper of the business, and a file of those that are still there', async () => {
  // What remains is the total of 20,000 less the payment of 5,000.
  expect(await made({ type: 'invoice', id: 'new' })).toMatchObject({
    paper: '80mm',
    target: 'pdf',
    doc: { kind: 'invoice', invoice: { remaining: 15_000 } },
  })
  // The first hundred are taken before the missing ones are left out, so a later one does not come in.
  const gone = Array.from({ length: 98 }, (_, at) => `gone-${at}`)
  // These are 102 entries, 98 of which name no invoice. Leaving those out before the cut would let
  // 'late' in as well and give more than two.
  const ids = ['new', 'new', ...gone, 'old', 'late']
  const { doc } = await made({ type: 'invoices', ids, title: 'فواتير خالد' })
  expect(doc).toMatchObject({ title: 'فواتير خالد', invoices: [{ invoice: { id: 'new' } }, {}] })
  expect(doc?.kind === 'invoices' && doc.invoices.length).toBe(2)
})

it('begins the statement of some days with what was owed before them', async () => {
  const lines = async (days: object) => {
    const { doc } = await made({ type: 'statement', party: 'customer', partyId: 'c', ...days })
    return doc?.kind === 'statement' ? doc.props.lines.map(({ balance }) => balance) : []
  }
  // January's 50,000, then 20,000 more on 10 March, then 5,000 paid on 11 March.
  expect(await lines({})).toEqual([50_000, 70_000, 65_000])
  // The first figure is the opening balance, carried over from January. The last day counts: the
  // sale of 10 March is in, the payment of the day after is out.
  expect(await lines({ from: '2024-03-01', to: '2024-03-10' })).toEqual([50_000, 70_000])
  // With no first day there is nothing to carry over, so this is the January sale itself.
  expect(await lines({ to: '2024-02-01' })).toEqual([50_000])
})

it('hands over a report and a workbook', async () => {
  expect((await made({ type: 'report', args: { kind: 'sales', period: 'all' } })).doc?.kind).toBe('report')
  // Called directly and not through made, because a workbook ends in saveFile and leaves no print
  // job.
  await renderGenerated({ type: 'export', sheets: ['customers'], title: 'الزبائن' }, OWNER)
  expect(saveFile).toHaveBeenCalledWith(
    expect.stringMatching(/^الزبائن.*\.xlsx$/),
    expect.any(Uint8Array),
    expect.any(String),
  )
})

const FORBIDDEN = 'صلاحيتك في هذا المحل لا تسمح بهذا.'
const GONE = 'لم يعد هذا الملف موجودًا. ربما حُذف.'

it.each<{ card: string; wanted: object; says: string }>([
  { card: 'of a supplier', wanted: { type: 'statement', party: 'supplier', partyId: 's' }, says: FORBIDDEN },
  // Stored by another version, and drawn as a supplier's too.
  { card: 'of a vendor', wanted: { type: 'statement', party: 'vendor', partyId: 's' }, says: FORBIDDEN },
  { card: 'of the profit', wanted: { type: 'report', args: { kind: 'income_statement' } }, says: FORBIDDEN },
  { card: 'of a deleted sale', wanted: { type: 'invoice', id: 'gone' }, says: GONE },
  { card: 'of deleted sales', wanted: { type: 'invoices', ids: ['gone'], title: '' }, says: GONE },
  { card: 'of an unknown kind', wanted: { type: 'poster' }, says: GONE },
])('makes nothing for a cashier of a card $card', async ({ wanted, says }) => {
  // The cast lets in stored shapes that the type rules out, such as the vendor and the poster. A
  // party other than a customer needs the right to manage expenses, and an unknown type gives no
  // job, which counts as not found.
  expect(await refusalOf(wanted as GeneratedDocument, CASHIER)).toBe(says)
})

it('waits for the whole books', async () => {
  publishData({ isComplete: false })
  expect(await refusalOf({ type: 'statement', party: 'customer', partyId: 'c' })).toBe(
    'تعذّر الوصول للملف الآن. تأكد من الاتصال ثم حاول مجددًا.',
  )
  // An export branches off before the check for complete books, so this refusal comes out of
  // exportWorkbook. It carries its own sentence, which asCardError leaves as it is.
  expect(await refusalOf({ type: 'export', sheets: ['customers'], title: '' })).toBe(
    'لم تكتمل قراءة الدفاتر بعد. حاول بعد لحظة.',
  )
})

it('opens an attachment only to whoever may see all its records', () => {
  const refs = [docRef('purchase', 'p')]
  publishData({ documents: [{ id: 'd', refs }] as never })
  expect(storedDocumentOf({ id: 'd' }, OWNER).refs).toBe(refs)
  // Given an error object, toThrow compares the message alone.
  expect(() => storedDocumentOf({ id: 'd' }, CASHIER)).toThrow(new DocumentError('forbidden'))
  expect(() => storedDocumentOf({}, OWNER)).toThrow(new DocumentError('not_found'))
})
