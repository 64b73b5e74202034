/*
 * Compares the whole reminder for an invoice with every detail known, and for one without customer
 * name, shop name or due day.
 */
import { buildReminderText } from './reminderText'

/**
 * Amounts are whole thousandths: 1_250_500 reads as 1,250.5.
 */
const money = { decimals: 3, currencySymbol: 'د.ل' }

it.each([
  {
    invoice: { number: '12', customerName: 'سالم', remaining: 1_250_500, dueDate: '2026-03-07' },
    merchantName: 'محل النور',
    text: 'السلام عليكم سالم، تذكير ودّي: المتبقي على فاتورة رقم 12 لدى محل النور هو 1,250.5 د.ل وتاريخ استحقاقها 07/03/2026. شكرًا لتعاونكم.',
  },
  {
    invoice: { number: '12', customerName: '', remaining: 5_000 },
    merchantName: '',
    text: 'السلام عليكم تذكير ودّي: المتبقي على فاتورة رقم 12 هو 5 د.ل. شكرًا لتعاونكم.',
  },
])('names only what is known: $text', ({ invoice, merchantName, text }) => {
  expect(buildReminderText(invoice, { ...money, merchantName })).toBe(text)
})
