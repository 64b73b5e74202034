import { useMemo, useState } from 'react'

import { groupSuggestions } from '@/core/parties/partyForms'
import { partyKeys } from '@/core/sales/search'
import { useCustomers } from '@/store/views/lists'
import { useCustomersInCredit, useDebtors } from '@/store/views/parties'
import { usePrepared } from '@/ui/pickers/useSearch'
import { customerItems, filterCustomers, totalOwed } from './customerList'

const ALL_GROUPS = { value: '', label: 'كل الفئات' }

/** Everybody the business sells to, and what a search and a group leave of them. */
export function useCustomerList() {
  const customers = useCustomers()
  const debtors = useDebtors()
  const inCredit = useCustomersInCredit()
  const [text, setText] = useState('')
  const [chosenGroup, setGroup] = useState('')
  usePrepared(customers, partyKeys)

  const groups = useMemo(() => groupSuggestions(customers), [customers])
  // The last customer of a group may leave it while the list is narrowed to it.
  const group = groups.includes(chosenGroup) ? chosenGroup : ''
  const items = useMemo(
    () => customers && debtors && customerItems(customers, debtors, inCredit),
    [customers, debtors, inCredit],
  )
  const listed = useMemo(() => items && filterCustomers(items, { group, text }), [items, group, text])
  const owed = useMemo(() => listed && totalOwed(listed), [listed])

  return {
    listed,
    owed,
    text,
    setText,
    group,
    setGroup,
    /** Absent while no customer is in a group. */
    groupOptions:
      groups.length > 0 ? [ALL_GROUPS, ...groups.map((name) => ({ value: name, label: name }))] : undefined,
    isSearching: text.trim() !== '',
  }
}

export type CustomerListState = ReturnType<typeof useCustomerList>
