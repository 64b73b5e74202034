/*
 * Records the order in which lists are really shown, as each callback adds its line only when it
 * runs.
 */
import type { CollectionName } from '@/core/books'
import { createShownTogether } from './shownTogether'

describe('the lists of a business that opens', () => {
  it('show sales only with what was paid on them, in the order heard', () => {
    const shown: string[] = []
    const showList = createShownTogether()
    const hear = (name: CollectionName, what: string) => showList(name, () => shown.push(`${name} ${what}`))

    hear('invoices', 'first')
    hear('invoices', 'changed')
    hear('payments', 'first')
    hear('customers', 'first')
    // Payments alone do not free the invoices, which need the entries too; customers wait for
    // nothing.
    expect(shown).toEqual(['payments first', 'customers first'])

    // A refusal counts as an answer, so it frees both held invoices in the order heard, and later
    // ones show at once.
    hear('entries', 'refused')
    hear('invoices', 'changed again')
    expect(shown.slice(2)).toEqual([
      'entries refused',
      'invoices first',
      'invoices changed',
      'invoices changed again',
    ])
  })

  it('show a lease only with the transfers that its deposit is read from', () => {
    const shown: CollectionName[] = []
    const showList = createShownTogether()
    for (const name of ['leases', 'transfers'] as const) showList(name, () => shown.push(name))
    expect(shown).toEqual(['transfers', 'leases'])
  })
})
