/*
 * Prints through `printJobNative` and reads the sentence that `printStatus` makes of the outcome.
 * The device and the HTML are replaced, while the choice of paper and pad runs as it is, so the
 * cases show when a user is told of the missing letterhead.
 */
import { deriveState } from '@/core/sales/paymentState'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { mergeSettings } from '@/core/settings/settings'
import type { PrintDoc } from './documents'
import { printJobNative } from './printing'
import { printStatus } from './printStatus'

// A phone tells whether it has printed.
jest.mock('@/platform/device/paper', () => ({ printPage: async () => 'printed' }))

// It brings the faces, which only a bundler can read.
jest.mock('./page/printHtml', () => ({ buildPrintHtml: async () => '' }))

const invoice: PrintDoc = { kind: 'invoice', invoice: deriveState(anInvoice(), []), payments: [] }

// Only an A4 pad is set up, so the invoice on A5 finds none. The calibration page is sent to A4
// and still says nothing of a letterhead.
it.each([
  { page: 'an invoice', doc: invoice, saysSo: true },
  { page: 'an invoice on plain paper', doc: invoice, paper: 'a5', saysSo: false },
  { page: 'a page that tries the pad', doc: { kind: 'calibration' }, saysSo: false },
] as const)('says of $page that it lacks the letterhead: $saysSo', async ({ doc, saysSo, ...asked }) => {
  const safe = { top: 30, right: 15, bottom: 20, left: 15 }
  const settings = mergeSettings({ stationery: { a4: { enabled: true, imageAssetId: 'scan', safe } } })
  // `asked` comes last, so that the paper of a case replaces A4.
  const outcome = await printJobNative({ doc, settings, paper: 'a4', copies: 1, target: 'printer', ...asked })
  expect(printStatus(outcome, 1)).toBe(
    saysSo ? 'أُرسلت إلى الطابعة. طُبعت على ورق مطبوع مسبقًا، بدون الترويسة والشعار.' : 'أُرسلت إلى الطابعة',
  )
})
