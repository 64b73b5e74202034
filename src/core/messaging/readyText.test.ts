/*
 * Compares the whole message for two tickets: a repaired one with money due at a named shop, and
 * an unrepaired one with nothing due and no shop name.
 */
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { buildReadyText } from './readyText'

/**
 * Amounts are whole thousandths, so 70_000 reads as 70.
 */
const money = { decimals: 3, currencySymbol: 'د.ل' }

it.each([
  {
    ticket: aWorkOrder({ device: 'iPhone 12' }),
    due: 70_000,
    merchantName: 'محل النور',
    text: 'السلام عليكم سالم، جهازكم iPhone 12 جاهز للتسليم لدى محل النور (تذكرة صيانة رقم 1). المستحق عند التسليم 70 د.ل. شكرًا لكم.',
  },
  {
    ticket: aWorkOrder({ unrepaired: true }),
    due: 0,
    merchantName: '',
    text: 'السلام عليكم سالم، جهازكم هاتف جاهز للاستلام، ولم نتمكن من إصلاحه (تذكرة صيانة رقم 1). شكرًا لكم.',
  },
])('tells only what is so: $text', ({ ticket, due, merchantName, text }) => {
  expect(buildReadyText(ticket, due, { ...money, merchantName })).toBe(text)
})
