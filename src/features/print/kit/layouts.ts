/** The looks that a business can choose from for all its documents. */
import type { InvoiceTemplate } from '@/core/settings/documentDesign'

export type DocLayout = {
  /** "frame" is the traditional ruled form. */
  readonly head: 'plain' | 'band' | 'box' | 'stripe' | 'letterhead' | 'frame'
  /** A band in a light tint instead of the accent itself. */
  readonly band?: 'tint'
  /** The bar under the head. */
  readonly rule?: { readonly height: string; readonly ink: 'accent' | 'line' }
  /** How the title of the document is marked. */
  readonly chip: 'fill' | 'outline' | 'text'
  /** Number, date, payment and party stand in a box of their own. */
  readonly particulars: boolean | 'full'
  readonly thead: 'rule' | 'filled' | 'hairline' | 'grid'
  readonly rows: 'zebra' | 'tinted' | 'none' | 'grid'
  readonly total: 'filled' | 'outlined' | 'ruled' | 'framed' | 'table'
  readonly density: 'normal' | 'airy' | 'dense'
  /** Near-black in place of the business's accent. */
  readonly mono: boolean
  readonly rollInk: 'accent' | 'black'
  /** Tables are ruled cell by cell. */
  readonly ink?: 'strong'
  readonly rowNumbers?: true
  readonly blocks?: 'boxed'
}

const PLAIN: DocLayout = {
  head: 'plain',
  chip: 'fill',
  particulars: false,
  thead: 'rule',
  rows: 'zebra',
  total: 'filled',
  density: 'normal',
  mono: false,
  rollInk: 'black',
}

const bar = (height: string, ink: 'accent' | 'line' = 'accent') => ({ height, ink })

export const LAYOUTS: Readonly<Record<InvoiceTemplate, DocLayout>> = {
  classic: { ...PLAIN, rule: bar('1.2mm'), rollInk: 'accent' },
  modern: { ...PLAIN, head: 'band', band: 'tint', rows: 'tinted', rollInk: 'accent' },
  plain: {
    ...PLAIN,
    rule: bar('0.4mm'),
    chip: 'outline',
    rows: 'none',
    total: 'outlined',
    mono: true,
    rollInk: 'accent',
  },
  formal: { ...PLAIN, head: 'box', particulars: true, total: 'outlined', rollInk: 'accent' },
  banded: { ...PLAIN, head: 'band', thead: 'filled' },
  minimal: {
    ...PLAIN,
    rule: bar('0.3mm', 'line'),
    chip: 'text',
    thead: 'hairline',
    rows: 'none',
    total: 'ruled',
    density: 'airy',
  },
  boxed: { ...PLAIN, rule: bar('1.2mm'), thead: 'grid', rows: 'grid', total: 'framed' },
  stripe: { ...PLAIN, head: 'stripe', rule: bar('0.5mm') },
  letterhead: { ...PLAIN, head: 'letterhead', rule: bar('0.8mm') },
  compact: { ...PLAIN, rule: bar('0.6mm'), rows: 'none', density: 'dense' },
  form: {
    ...PLAIN,
    head: 'frame',
    chip: 'outline',
    particulars: 'full',
    thead: 'grid',
    rows: 'grid',
    total: 'table',
    ink: 'strong',
    rowNumbers: true,
    blocks: 'boxed',
  },
}

/** The form's outer frames, and the rules inside them. */
export const FORM_FRAME = '#1f2a25'
export const FORM_RULE = '#66706b'
