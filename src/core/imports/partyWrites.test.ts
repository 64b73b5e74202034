/*
 * Checks that the chain of earlier balances in an import mark stays bounded over many runs.
 */
import type { PartyEntry } from '@/core/parties/partyEntry'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { importedLine } from './partyWrites'

/**
 * Counts how many earlier balances are nested in a mark.
 */
const levelsOf = (mark: PartyEntry['imported']): number =>
  mark?.prior ? 1 + levelsOf(mark.prior.imported) : 0

it('remembers the latest imports of a balance, and never grows beyond what a document holds', () => {
  let balance = aPartyEntry({ kind: 'opening', amount: 0 })
  for (let run = 1; run <= 30; run++) {
    const imported = importedLine({ batch: `run-${run}`, at: '2024-05-07T09:00:00.000Z' }, balance)
    balance = { ...balance, amount: run, imported }
  }
  expect(balance.imported?.prior).toMatchObject({
    amount: 29,
    imported: { batch: 'run-29', prior: { amount: 28 } },
  })
  // Uncut, 30 batches would nest 30 deep; each run trims the older marks before it adds its own.
  expect(levelsOf(balance.imported)).toBe(6)
})
