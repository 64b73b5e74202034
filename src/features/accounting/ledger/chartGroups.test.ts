/*
 * Checks how accounts are grouped by kind, folded and searched. The helper reduces each group to
 * its kind, the ids shown and the number folded away.
 */
import { CHART } from '@/core/money/chart'
import { chartGroups } from './chartGroups'

/**
 * Only payable has a balance, so it alone stays visible when nothing is searched for or unfolded.
 */
const accounts = CHART.map((account) => ({ ...account, balance: account.id === 'payable' ? -5 : 0 }))
const groupsOf = (search: string, unfolded: Parameters<typeof chartGroups>[1]['unfolded'] = new Set()) =>
  chartGroups(accounts, { search, unfolded }).map(({ kind, shown, idle }) => [
    kind,
    shown.map(({ id }) => id),
    idle,
  ])

it('folds away the accounts without a balance, each kind by itself', () => {
  // A search of one blank is trimmed and counts as none.
  expect(groupsOf(' ')[1]).toEqual(['liability', ['payable'], 6])
  expect(groupsOf('', new Set(['equity']))[2]).toEqual(['equity', ['openingEquity'], 1])
})

it('finds accounts by name however it is spelled, or by code, also those without a balance', () => {
  expect(groupsOf('الخزينه')).toEqual([['asset', ['cash'], 0]])
  expect(groupsOf('101')).toEqual([['asset', ['bank', 'cardClearing'], 0]])
  expect(groupsOf('لا أحد')).toEqual([])
})
