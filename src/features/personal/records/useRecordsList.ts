import { useMemo, useState } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import { monthOf } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { usePersonalBooks, useRateBook } from '@/store/views/personal'
import { usePrepared } from '@/ui/pickers/useSearch'
import {
  filterRecords,
  filtersOf,
  isFiltering,
  newestTxns,
  type RecordFilters,
  type RecordsStart,
  totalsOf,
  wordsOf,
} from './recordFilters'

export type RecordsListState = ReturnType<typeof useRecordsList>

/** The records, the newest first, and what the search and the filters leave of them. */
export function useRecordsList(start: RecordsStart) {
  const books = usePersonalBooks()
  const rates = useRateBook()
  const [filters, setFilters] = useState(() => filtersOf(start))
  usePrepared(books?.pfTxns, wordsOf)

  const all = books && newestTxns(books.pfTxns)
  const accounts = books?.pfAccounts ?? NO_ROWS
  const categories = books?.pfCategories ?? NO_ROWS
  const listed = useMemo(
    () => all && filterRecords(all, filters, [...accounts, ...categories]),
    [all, filters, accounts, categories],
  )

  // Nobody asks what all his years come to: without a filter the figures are those of the month.
  const month = monthOf(useCurrentDay())
  const isFiltered = isFiltering(filters)
  const { kind } = filters
  const totals = useMemo(() => {
    if (!listed || !rates) return undefined
    const counted = isFiltered ? listed : listed.filter(({ on }) => monthOf(on) === month)
    return totalsOf(counted, rates, kind)
  }, [listed, rates, isFiltered, month, kind])

  return {
    books,
    rates,
    listed,
    filters,
    isFiltered,
    month,
    totals,
    changeFilters: (change: Partial<RecordFilters>) => setFilters((were) => ({ ...were, ...change })),
  }
}
