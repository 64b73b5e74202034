import { router } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'

import { runOf } from '@/core/expenses/runWords'
import type { ExpenseFormHandle } from '@/features/expenses/editor/ExpenseForm'
import type { ExpenseFormMode } from '@/features/expenses/editor/useExpenseForm'
import { useRecord } from '@/store/state/snapshot'
import type { ExpensesAddress } from './Expenses'

type Page = { readonly showTop: () => void; readonly say: (message: string) => void }

/**
 * The form over the list. A link may ask for it: for a new expense, to correct the one that it names, or to record a run
 * of a recurring one.
 */
export function useOpenForm(address: ExpensesAddress, writes: boolean, { showTop, say }: Page) {
  const { edit, record, run, project: projectId, property: propertyId } = address
  const [mode, setMode] = useState<ExpenseFormMode | undefined>(
    writes && address.new === '1' ? { kind: 'new', projectId, propertyId } : undefined,
  )
  /** Another page asked for this correction, and has it back once it is over. */
  const [isLent, setLent] = useState(false)
  const [count, setCount] = useState(0)
  const form = useRef<ExpenseFormHandle>(null)
  const leave = (goOn: () => void) => (form.current ? form.current.leave(goOn) : goOn())

  const show = (next: ExpenseFormMode, isAskedFor = false) =>
    leave(() => {
      setMode(next)
      setLent(isAskedFor)
      setCount((before) => before + 1)
      showTop()
    })

  const asked = writes ? edit : undefined
  const expense = useRecord('expenses', asked)
  const askedRun = writes && record && run ? record : undefined
  const schedule = useRecord('expenseSchedules', askedRun)
  const answer = useEffectEvent(() => {
    if (asked && expense !== undefined) {
      router.setParams({ edit: undefined })
      if (expense) show({ kind: 'edit', expense }, true)
      else say('هذا المصروف لم يعد موجودًا.')
    }
    if (askedRun && run && schedule !== undefined) {
      router.setParams({ record: undefined, run: undefined })
      if (schedule) show({ kind: 'record', schedule, occ: runOf(schedule, run) })
      else say('هذا المصروف الدوري حُذف.')
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is answered once what it names has loaded
  useEffect(() => answer(), [asked, expense, askedRun, schedule])

  // In an effect, so that the form's question has been withdrawn by then.
  const isOver = isLent && !mode
  useEffect(() => {
    if (!isOver) return
    setLent(false)
    if (router.canGoBack()) router.back()
  }, [isOver])

  return {
    mode,
    count,
    form,
    leave,
    show,
    close: () => setMode(undefined),
    /** For an expense that is gone: its way back is on this page. */
    drop: () => {
      setLent(false)
      setMode(undefined)
    },
  }
}
