/** How the business's printed documents look: paper, template, type size and pre-printed pads. */
import type { IsoTime } from '@/core/values/days'
import { clamp, isFiniteNumber } from '@/core/values/numbers'

export type SheetPaper = 'a4' | 'a4-landscape' | 'a5' | 'a5-landscape'

export type Paper = SheetPaper | '80mm' | '58mm'

export const INVOICE_TEMPLATES = [
  'classic',
  'modern',
  'plain',
  'formal',
  'banded',
  'minimal',
  'boxed',
  'stripe',
  'letterhead',
  'compact',
  'form',
] as const

export type InvoiceTemplate = (typeof INVOICE_TEMPLATES)[number]

/** The business's own letterhead paper, which documents are printed onto. Lengths are millimetres. */
export type PaperPad = {
  readonly enabled?: boolean
  /** A scan of the blank pad, and its width over its height. */
  readonly imageAssetId?: string
  readonly imageAspect?: number
  /** The margins around the blank area that printing may use. */
  readonly safe?: {
    readonly top: number
    readonly right: number
    readonly bottom: number
    readonly left: number
  }
  /** Corrects the printer: to the right, and down. */
  readonly offset?: { readonly x: number; readonly y: number }
  /** False where the pad brings its own table lines. */
  readonly tableRules?: boolean
  /** False leaves stamps and signatures off vouchers. */
  readonly keepMarks?: boolean
  readonly updatedAt?: IsoTime
}

/** The name without the logo, the logo without the name, one above the other, or side by side. */
export type Letterhead = 'name' | 'logo' | 'stack' | 'beside'

export type DocumentDesign = {
  readonly paper: Paper
  readonly template: InvoiceTemplate
  /** The logo's image. */
  readonly logo?: string
  readonly logoPosition: 'start' | 'center' | 'end'
  readonly logoScale: number
  readonly letterhead?: Letterhead
  /** Documents carry a place to sign. */
  readonly showSignature: boolean
  readonly showStamp: boolean
  /** Amounts are written in words too. */
  readonly showTafqit: boolean
  readonly terms: string
  /** The terms are printed as points. */
  readonly termsPoints?: boolean
  readonly docTextScale?: number
  /** The colours of accents and of text, as hex. */
  readonly docAccent?: string
  readonly docInk?: string
  readonly printCopies?: { readonly invoice?: 1 | 2; readonly receipt?: 1 | 2 }
  /** False leaves two copies without their labels. */
  readonly copyLabels?: boolean
  readonly stationery?: { readonly [Sheet in SheetPaper]?: PaperPad }
  readonly hidePoweredBy?: boolean
  readonly hideItemImages?: boolean
}

/** The accents that are offered by name. */
export const DOC_PALETTE = [
  { name: 'palm', hex: '#0b6e4f', label: 'نخلي' },
  { name: 'emerald', hex: '#047857', label: 'زمردي' },
  { name: 'teal', hex: '#0f766e', label: 'بحري' },
  { name: 'sky', hex: '#0369a1', label: 'سماوي' },
  { name: 'blue', hex: '#2247c7', label: 'أزرق' },
  { name: 'navy', hex: '#1e3a5f', label: 'كحلي' },
  { name: 'violet', hex: '#6d28d9', label: 'بنفسجي' },
  { name: 'rose', hex: '#be185d', label: 'وردي' },
  { name: 'red', hex: '#b91c1c', label: 'أحمر' },
  { name: 'orange', hex: '#b45309', label: 'برتقالي' },
  { name: 'brown', hex: '#78350f', label: 'بني' },
  { name: 'black', hex: '#1f2937', label: 'فحمي' },
] as const

/** A template that this version does not know prints as "classic". */
export function templateOf(stored: string | undefined): InvoiceTemplate {
  return INVOICE_TEMPLATES.find((template) => template === stored) ?? 'classic'
}

export function letterheadOf({ letterhead = 'beside' }: Pick<DocumentDesign, 'letterhead'>): Letterhead {
  return letterhead
}

export function logoScaleOf({ logoScale }: Pick<DocumentDesign, 'logoScale'>): number {
  return isFiniteNumber(logoScale) && logoScale > 0 ? logoScale : 0.8
}

export const TEXT_SCALES = [
  { value: 0.9, label: 'صغير' },
  { value: 1, label: 'عادي' },
  { value: 1.15, label: 'كبير' },
  { value: 1.3, label: 'أكبر' },
] as const

/** The scale to print with: the narrower the roll, the less its text may grow. */
export function textScaleOf(scale: number | undefined, paper: Paper): number {
  return isFiniteNumber(scale) ? clamp(scale, 0.85, largestTextScale(paper)) : 1
}

function largestTextScale(paper: Paper): number {
  if (paper === '58mm') return 1.15
  return paper === '80mm' ? 1.3 : 1.4
}
