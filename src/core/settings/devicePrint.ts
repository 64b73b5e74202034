/** How one phone prints for one business, and which paper and printer a job takes. */
import { withoutAbsent } from '@/core/records/record'
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import type { Paper } from './documentDesign'
import { isRollPaper, PAPERS } from './papers'

const PREVIEW_ZOOMS = ['page', 'width', 'actual'] as const

export type PrinterChoice = { readonly id: string; readonly label: string }

export type DevicePrintSettings = {
  readonly v: 1
  /** A new sale or return prints by itself. */
  readonly autoInvoice: boolean
  /** The receipt of a new payment prints by itself. */
  readonly autoReceipt: boolean
  /** Absent where the business's paper applies. */
  readonly paper?: Paper
  readonly printers?: { readonly sheet?: PrinterChoice; readonly roll?: PrinterChoice }
  readonly previewZoom?: (typeof PREVIEW_ZOOMS)[number]
}

type PaperSources = {
  /** Chosen for this job alone. */
  readonly oneOff?: Paper
  readonly device: DevicePrintSettings
  readonly shop: Paper
}

export const DEVICE_PRINT_DEFAULTS: DevicePrintSettings = { v: 1, autoInvoice: false, autoReceipt: false }

/** Whatever is usable of the stored text, over the defaults. */
export function parseDevicePrint(text: string | undefined): DevicePrintSettings {
  const stored = fieldsOf(text)
  return withoutAbsent({
    ...DEVICE_PRINT_DEFAULTS,
    autoInvoice: stored.autoInvoice === true,
    autoReceipt: stored.autoReceipt === true,
    paper: PAPERS.find((paper) => paper === stored.paper),
    printers: printersOf(stored.printers),
    previewZoom: PREVIEW_ZOOMS.find((zoom) => zoom === stored.previewZoom),
  })
}

function fieldsOf(text = '{}'): PlainMap {
  try {
    const stored: unknown = JSON.parse(text)
    return isPlainMap(stored) ? stored : {}
  } catch {
    return {}
  }
}

function printersOf(stored: unknown): DevicePrintSettings['printers'] {
  if (!isPlainMap(stored)) return undefined
  const sheet = printerOf(stored.sheet)
  const roll = printerOf(stored.roll)
  return sheet || roll ? withoutAbsent({ sheet, roll }) : undefined
}

function printerOf(stored: unknown): PrinterChoice | undefined {
  if (!isPlainMap(stored)) return undefined
  const { id, label } = stored
  if (typeof id !== 'string' || id === '') return undefined
  return { id, label: (typeof label === 'string' && label) || id }
}

export function printerFor({ printers }: DevicePrintSettings, paper: Paper): PrinterChoice | undefined {
  return isRollPaper(paper) ? printers?.roll : printers?.sheet
}

/** A file for a customer never takes the phone's own paper, which may be a narrow roll. */
export function resolvePaper(purpose: 'print' | 'pdf', { oneOff, device, shop }: PaperSources): Paper {
  return oneOff ?? (purpose === 'print' ? device.paper : undefined) ?? shop
}
