/*
 * Checks that stored print settings are read field by field over the defaults, and which paper a
 * job ends up with.
 */
import { DEVICE_PRINT_DEFAULTS, parseDevicePrint, resolvePaper } from './devicePrint'

it.each([
  { stored: 'nothing', text: undefined, read: {} },
  { stored: 'what is no JSON', text: '{"paper', read: {} },
  { stored: 'null', text: 'null', read: {} },
  {
    stored: 'wrong values',
    text: '{"v":2,"autoInvoice":"true","paper":"a3","other":1,"printers":{}}',
    read: {},
  },
  {
    stored: 'one usable printer',
    text: '{"autoReceipt":true,"paper":"58mm","printers":{"roll":{"id":"p1"},"sheet":{"id":""}}}',
    read: { autoReceipt: true, paper: '58mm', printers: { roll: { id: 'p1', label: 'p1' } } },
  },
])('reads $stored', ({ text, read }) => {
  // A printer with an empty id is dropped, and one without a label is labelled with its id.
  expect(parseDevicePrint(text)).toStrictEqual({ ...DEVICE_PRINT_DEFAULTS, ...read })
})

// Printing follows the device's paper and a PDF the shop's, unless a one-off choice is given, as
// a5 is here.
it.each([
  { purpose: 'print', oneOff: undefined, paper: '58mm' },
  { purpose: 'pdf', oneOff: undefined, paper: 'a4' },
  { purpose: 'pdf', oneOff: 'a5', paper: 'a5' },
] as const)('a $purpose on a phone with a roll takes $paper', ({ purpose, oneOff, paper }) => {
  const device = { ...DEVICE_PRINT_DEFAULTS, paper: '58mm' } as const
  expect(resolvePaper(purpose, { oneOff, device, shop: 'a4' })).toBe(paper)
})
