/*
 * Follows a job through `resolvePrint` and checks what it settles: the pad, the paper, the running
 * foot, the copy labels and the text scale. Each case starts from one plain A4 invoice for the
 * printer and changes only what it is about, with stored settings merged as the app would read
 * them.
 */
import { deriveState } from '@/core/sales/paymentState'
import { anInvoice } from '@/core/sales/testing/fixtures'
import type { PaperPad } from '@/core/settings/documentDesign'
import { mergeSettings, type StoredSettings } from '@/core/settings/settings'
import { type PrintJob, resolvePrint } from './resolvePrint'

const INVOICE: PrintJob['doc'] = {
  kind: 'invoice',
  invoice: deriveState(anInvoice({ number: '7' }), []),
  payments: [],
}

const READY_PAD = { enabled: true, imageAssetId: 'scan', safe: { top: 30, right: 15, bottom: 20, left: 15 } }

/**
 * Settings are taken apart from the job, because they come in stored form and must be merged
 * first. Whatever else a case gives replaces the defaults.
 */
function resolved({
  settings,
  ...job
}: Partial<Omit<PrintJob, 'settings'>> & { settings?: StoredSettings } = {}) {
  const whole = { doc: INVOICE, paper: 'a4', copies: 1, target: 'printer', ...job } as const
  return resolvePrint({ ...whole, settings: mergeSettings(settings) })
}

describe('a job on its way to paper', () => {
  it('goes onto a pre-printed pad only from a printer, and only when the pad is ready', () => {
    const settings = { stationery: { a4: READY_PAD } }
    // `toBe` asks for the very same object, so the pad must be handed on and not copied.
    expect(resolved({ settings }).pad).toBe(READY_PAD)
    expect(resolved({ settings }).box.running).toBeUndefined()
    // Each of these alone keeps the job off the pad: a file, a plain refusal, or a roll.
    for (const job of [{ target: 'pdf' }, { stationery: false }, { paper: '80mm' }] as const)
      expect(resolved({ ...job, settings }).pad).toBeUndefined()
    // A pad that is enabled and has margins still isn't ready without its picture.
    expect(
      resolved({ settings: { stationery: { a4: { ...READY_PAD, imageAssetId: '' } } } }).pad,
    ).toBeUndefined()
  })

  it('tries a pad that is not in use yet, where it has margins to try', () => {
    const doc = { kind: 'calibration' } as const
    const { safe } = READY_PAD
    // Asks for a roll on purpose: the calibration page must land on A4 all the same.
    const on = (pad: PaperPad) => resolved({ doc, paper: '80mm', settings: { stationery: { a4: pad } } })
    expect(on({ safe })).toMatchObject({ pad: { safe }, box: { paper: 'a4', stationery: { safe } } })
    // Without a safe area there is nothing to try, so the box holds the paper alone.
    expect(on({ enabled: true }).box).toEqual({ paper: 'a4' })
  })

  it('numbers the pages of one copy, and names each of two', () => {
    expect(resolved()).toMatchObject({ box: { running: { title: 'فاتورة 7' } }, labels: [] })
    const two = resolved({ copies: 2 })
    expect(two.labels).toEqual(['نسخة الزبون', 'نسخة المحل'])
    // The foot counts pages through the whole print, so with two copies it is left out.
    expect(two.box.running).toBeUndefined()
    expect(resolved({ copies: 2, settings: { copyLabels: false } }).labels).toEqual([])
  })

  it('grows its type no further than the paper allows', () => {
    const settings = { docTextScale: 2 }
    const papers = ['58mm', '80mm', 'a5'] as const
    // The wish for 2 is cut to the limit of each paper, and the narrowest roll has the lowest.
    expect(papers.map((paper) => resolved({ paper, settings }).k)).toEqual([1.15, 1.3, 1.4])
    // The job's own scale is held from below as well: 0.5 is raised to 0.85.
    expect(resolved({ settings, textScale: 0.5 }).k).toBe(0.85)
  })
})
