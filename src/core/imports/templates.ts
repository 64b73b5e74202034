/** The sample sheet of each kind of import: its headings, and two rows that show how they are filled. */
import { roundTo } from '@/core/values/numbers'
import { INVOICE_COLUMN_LABEL as INVOICE } from './invoicePlan'
import { type ImportKind, isImportKind } from './kinds'
import { CUSTOMER_COLUMN_LABEL as PARTY } from './partyColumns'
import { COLUMN_LABEL as PRODUCT } from './productPlan'

type Cell = string | number

export type ImportTemplate = {
  /** Of the sheet, and of its file. */
  readonly name: string
  /** The headings first. */
  readonly rows: readonly (readonly Cell[])[]
}

export type TemplateOptions = {
  /** Of products: for a catalogue of medicines. */
  readonly scientificName?: boolean
  /** Of products: for whoever sells at wholesale prices too. */
  readonly wholesalePrice?: boolean
}

/**
 * Customers and suppliers share these five columns, so their rows must keep this order. A balance
 * goes under one of the last two headings, and the other cell is left as an empty string.
 */
const PARTY_HEADER = [PARTY.name, PARTY.phone, PARTY.note, PARTY.owes, PARTY.credit]

/**
 * Rows are matched to headings by position alone: a column added or moved here has to be added or
 * moved in both product rows and in MEDICINES too.
 */
const PRODUCT_HEADER = [
  PRODUCT.name,
  PRODUCT.barcode,
  PRODUCT.unit,
  PRODUCT.category,
  PRODUCT.salePrice,
  PRODUCT.costPrice,
  PRODUCT.stock,
  PRODUCT.lowStockAt,
  PRODUCT.expiresAt,
]

/**
 * Being a Record over ImportKind, it won't compile until a new kind has its sample. Phones and
 * barcodes are strings, since a number would drop the leading zero of "0912345678". Both invoice
 * rows carry the ref 1001, so they show one invoice with two items; the paid amount, 450, stands
 * on the first row only.
 */
const TEMPLATES: Readonly<Record<ImportKind, ImportTemplate>> = {
  customers: {
    name: 'نموذج الزبائن',
    rows: [
      PARTY_HEADER,
      ['عبد السلام الورفلي', '0912345678', 'حي الأندلس', 150, ''],
      ['هدى المصراتي', '0923456789', '', '', 40],
    ],
  },
  suppliers: {
    name: 'نموذج الموردين',
    rows: [
      PARTY_HEADER,
      ['شركة الساحل لمواد البناء', '0911122334', '', '', 2500],
      ['مصنع الواحة للبلاستيك', '0925566778', 'دفعة مقدمة', 300, ''],
    ],
  },
  openings: {
    name: 'نموذج الأرصدة الافتتاحية',
    rows: [
      [PARTY.name, PARTY.phone, PARTY.owes, PARTY.credit],
      ['عبد السلام الورفلي', '0912345678', 150, ''],
      ['هدى المصراتي', '0923456789', '', 40],
    ],
  },
  products: {
    name: 'نموذج الأصناف',
    rows: [
      PRODUCT_HEADER,
      ['إسمنت أبيض', '6281000000017', 'شكارة', 'مواد بناء', 45, 38, 120, 20, ''],
      ['حليب 1 لتر', '6281000000024', 'علبة', 'مواد غذائية', 6.5, 5, 48, 12, '2027-03-31'],
    ],
  },
  invoices: {
    name: 'نموذج الفواتير',
    rows: [
      [
        INVOICE.ref,
        INVOICE.date,
        INVOICE.customerName,
        INVOICE.customerPhone,
        INVOICE.itemName,
        INVOICE.qty,
        INVOICE.price,
        INVOICE.paid,
      ],
      ['1001', '2026-09-01', 'عبد السلام الورفلي', '0912345678', 'إسمنت أبيض', 10, 45, 450],
      ['1001', '2026-09-01', 'عبد السلام الورفلي', '0912345678', 'رمل', 2, 30, ''],
    ],
  },
}

/**
 * The scientific name goes in second place, right after the name, and slice(1) brings the other
 * product headings behind it. Each row therefore has ten cells, one more than in the plain product
 * sample.
 */
const MEDICINES: ImportTemplate = {
  name: TEMPLATES.products.name,
  rows: [
    [PRODUCT.name, PRODUCT.scientificName, ...PRODUCT_HEADER.slice(1)],
    ['مسكّن الراحة 500 ملغ', 'باراسيتامول', '6281000000031', 'علبة', 'مسكنات', 6, 4, 48, 10, '2027-03-31'],
    [
      'مضاد الشفاء 500 ملغ',
      'أموكسيسيلين',
      '6281000000048',
      'علبة',
      'مضادات حيوية',
      18,
      13,
      20,
      5,
      '2026-12-31',
    ],
  ],
}

/** Nothing for a kind that there is not. */
export function importTemplate(kind: string, options: TemplateOptions = {}): ImportTemplate | undefined {
  if (!isImportKind(kind)) return undefined
  // The options concern products alone, so for the other kinds they are ignored.
  if (kind !== 'products') return TEMPLATES[kind]
  const template = options.scientificName ? MEDICINES : TEMPLATES.products
  return options.wholesalePrice ? withWholesalePrice(template) : template
}

/**
 * Builds new rows, because the ones passed in belong to constants that later calls use again.
 */
function withWholesalePrice({ name, rows }: ImportTemplate): ImportTemplate {
  // Found by its heading, since the sale price is the fifth column in the plain sample and the
  // sixth in that of medicines.
  const after = (rows[0] ?? []).indexOf(PRODUCT.salePrice) + 1
  // Worked out from the sale price beside it: 45 times 0.9 is 40.5. A cell without a number gives
  // an empty one.
  const wholesale = (price: Cell | undefined) => (typeof price === 'number' ? roundTo(price * 0.9, 1) : '')
  return {
    name,
    rows: rows.map((cells, row) => [
      ...cells.slice(0, after),
      row === 0 ? PRODUCT.wholesalePrice : wholesale(cells[after - 1]),
      ...cells.slice(after),
    ]),
  }
}
