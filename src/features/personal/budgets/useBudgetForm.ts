import { useState } from 'react'

import { savePfBudget } from '@/books/personal/budgets'
import { budgetFor, type PfBudgetLine } from '@/core/personal/budgets'
import { parsePf, pfDecimals, pfField } from '@/core/personal/moneyText'
import type { RecordId } from '@/core/records/record'
import type { IsoMonth } from '@/core/values/days'
import { parseFilled } from '@/core/values/money'
import { usePersonalBooks, usePersonalCurrencies } from '@/store/views/personal'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

/** For every month from the shown one on, or for that one alone. */
export type BudgetScope = 'every' | 'once'

type Typed = { readonly categoryId: RecordId; readonly amount: string; readonly filled?: PfBudgetLine }

const BLANK: Typed = { categoryId: '', amount: '' }

export type BudgetFormState = ReturnType<typeof useBudgetForm>

/** The one form of the page, which sets the limit of whichever category is chosen. */
export function useBudgetForm(month: IsoMonth, lines: readonly PfBudgetLine[] | undefined) {
  const { home } = usePersonalCurrencies()
  const budgets = usePersonalBooks()?.pfBudgets
  const [{ categoryId, amount, filled }, setTyped] = useState(BLANK)
  const [scope, setScope] = useState<BudgetScope>('every')
  const { isBusy, error, setError, submit } = useSubmit()
  const [edits, setEdits] = useState(0)
  const isTyped = amount !== pfField(filled?.budget, home)
  useLeaveQuestion(isTyped)

  /** Begins with the limit that holds, as it is worth in today's home currency. */
  const begin = (id: RecordId, typed?: string) => {
    const line = lines?.find((one) => one.categoryId === id)
    setTyped({ categoryId: id, amount: typed ?? pfField(line?.budget, home), filled: line })
    setScope(budgetFor(budgets, id, month)?.month ? 'once' : 'every')
    setError(undefined)
  }

  return {
    categoryId,
    amount,
    scope,
    isBusy,
    error,
    /** How often a row has asked for the form. */
    edits,
    isWhole: categoryId !== '' && parsePf(amount, home) > 0,
    isSet: lines?.some((line) => line.categoryId === categoryId) ?? false,
    /** An amount that was typed first was meant for what is chosen now. */
    choose: (id: RecordId) => {
      if (id !== categoryId) begin(id, isTyped && !categoryId ? amount : undefined)
    },
    edit: (id: RecordId) => {
      begin(id)
      setEdits(edits + 1)
    },
    typeAmount: (text: string) => setTyped((before) => ({ ...before, amount: text })),
    setScope,
    save: () =>
      submit(async () => {
        await savePfBudget({
          categoryId,
          amount: parseFilled(amount, pfDecimals(home), filled?.budget),
          ...(scope === 'once' ? { month } : { from: month }),
        })
        setTyped(BLANK)
      }),
  }
}
