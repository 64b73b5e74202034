/*
 * Checks how a warranty's last day is put on invoice lines, kept or removed, and how the time left
 * and the length are worded in Arabic.
 */
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { linesWithWarranty, monthsWords, warrantySentence } from './warranty'

describe('linesWithWarranty', () => {
  const units = [{ id: 'unit', serial: 'SN1001' }]
  const warrantyUntil = '2030-01-01'
  const savedAs = (productId: string) => ({ items: [anInvoiceLine({ productId, warrantyUntil })] })

  // One month from 31 January ends on 29 February, the last day of that month in a leap year. An
  // edit keeps the saved 2030 date only while the same product stands at the same position;
  // otherwise the date is worked out anew.
  it.each([
    {
      of: 'a sale at the end of January',
      type: 'sale',
      given: {},
      existing: undefined,
      kept: { warrantyUntil: '2024-02-29' },
    },
    {
      of: 'goods without a warranty',
      type: 'sale',
      given: { productId: 'cable' },
      existing: undefined,
      kept: { productId: 'cable' },
    },
    { of: 'an edited sale', type: 'sale', given: {}, existing: savedAs('phone'), kept: { warrantyUntil } },
    {
      of: 'a line that became another product',
      type: 'sale',
      given: {},
      existing: savedAs('tablet'),
      kept: { warrantyUntil: '2024-02-29' },
    },
    { of: 'a return', type: 'return', given: { units, warrantyUntil }, existing: undefined, kept: { units } },
    { of: 'a quote', type: 'quote', given: { units, warrantyUntil }, existing: undefined, kept: {} },
  ] as const)('of $of', ({ type, given, existing, kept }) => {
    const monthsOf = (productId: string) => (productId === 'phone' ? 1 : 0)
    const lines = linesWithWarranty([anInvoiceLine({ productId: 'phone', ...given })], {
      type,
      date: '2024-01-31',
      monthsOf,
      existing,
    })
    // The strict comparison also fails on a key that is present but undefined, so a dropped
    // warranty or unit list must be gone from the line altogether.
    expect(lines).toStrictEqual([anInvoiceLine({ productId: 'phone', ...kept })])
  })
})

// The last day itself still counts as covered. Two days take the dual, 10 the plural and 11 the
// singular form, so 10 and 11 pin the switch.
it.each([
  { today: '2024-05-21', sentence: 'انتهى الضمان في 20/05' },
  { today: '2024-05-20', sentence: 'الضمان سارٍ حتى اليوم (20/05)' },
  { today: '2024-05-18', sentence: 'الضمان سارٍ حتى 20/05 (باقٍ يومان)' },
  { today: '2024-05-10', sentence: 'الضمان سارٍ حتى 20/05 (باقٍ 10 أيام)' },
  { today: '2024-05-09', sentence: 'الضمان سارٍ حتى 20/05 (باقٍ 11 يومًا)' },
])('tells of the warranty on $today', ({ today, sentence }) => {
  expect(warrantySentence('2024-05-20', '20/05', today)).toBe(sentence)
})

// Only lengths with a wording of their own turn into years: 12 does, 36 stays in months.
it('words the length of a warranty', () => {
  expect([2, 10, 11, 12, 36].map(monthsWords)).toEqual([
    'شهران',
    '10 أشهر',
    '11 شهرًا',
    'سنة واحدة',
    '36 شهرًا',
  ])
})
