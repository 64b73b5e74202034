/*
 * Checks how a party's loose text becomes an address, a snapshot and a number to message, and when
 * its debt calls for a warning.
 */
import { creditWarning, customerSnapshot, partyAddress, whatsappTarget } from './partyDetails'

it.each([
  { party: { address: 'الصابري ', city: 'بنغازي', country: ' ليبيا' }, line: 'الصابري، بنغازي' },
  { party: { address: ' ', city: 'إزمير', country: 'تركيا' }, line: 'إزمير، تركيا' },
  { party: {}, line: undefined },
])('writes the address $line', ({ party, line }) => {
  expect(partyAddress(party)).toBe(line)
})

// toStrictEqual also fails on a key that holds undefined, so the blank trade name has to be left
// out altogether.
it('copies onto a sale only the details that have a value', () => {
  const snapshot = customerSnapshot({ tradeName: ' ', city: 'سرت', taxNumber: ' 77 ' })
  expect(snapshot).toStrictEqual({ customerAddress: 'سرت', customerTaxNumber: '77' })
})

it.each([
  { party: { whatsapp: '1', phone: '2' }, number: '1' },
  { party: { whatsapp: ' ', phone: '2' }, number: '2' },
  { party: undefined, number: '3' },
])('messages $party on $number', ({ party, number }) => {
  expect(whatsappTarget(party, ' 3 ')).toBe(number)
})

// A limit of 0 means no credit, while undefined means no limit. Nothing owed is settled before
// either, so a cash-only customer who owes 0 gets no warning.
it.each([
  { owed: 100, limit: 0, warning: 'cash-only' },
  { owed: 0, limit: 0, warning: null },
  { owed: 100, limit: 100, warning: null },
  { owed: 101, limit: 100, warning: 'over' },
  { owed: 101, limit: undefined, warning: null },
])('warns of $owed against a limit of $limit: $warning', ({ owed, limit, warning }) => {
  expect(creditWarning(owed, limit)).toBe(warning)
})
