/*
 * Holds which row the ingredient picker is open for and turns picks, edits and removals into a new
 * form for `onChange`, while the form itself stays with the caller. `pickFor` sets the target, and
 * `land` or `leavePicker` clears it.
 */
import { useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import { usePickFocus } from '@/features/catalogue/picker/usePickFocus'
import { useChoiceFlow } from '@/ui/flow/useChoiceFlow'
import { type IngredientPick, rowOf, rowWith } from './ingredientPicks'
import type { RecipeForm, RecipeRow } from './recipeForm'

/** The row whose ingredient is being chosen, or "many" for new rows. */
type PickTarget = RecipeRow | 'many'

/** The changes of the form's rows, and the picker that is open for one of them. */
export function useIngredients(
  form: RecipeForm,
  onChange: (form: RecipeForm) => void,
  catalog: Rows<Product>,
) {
  const [target, setTarget] = useState<PickTarget>()
  const targetKey = target === 'many' ? target : target?.key
  const focus = usePickFocus(targetKey)
  const choice = useChoiceFlow('page')
  const setRows = (rows: readonly RecipeRow[]) => onChange({ ...form, rows })
  // The row being changed is left out, so its own ingredient does not count as used. For new rows
  // every row counts.
  const others = form.rows.filter(({ key }) => key !== targetKey)

  return {
    target,
    focus,
    usedIds: new Set(others.flatMap(({ productId }) => productId ?? [])),
    pickFor(next: PickTarget) {
      choice.arm(undefined, false, true)
      setTarget(next)
    },
    // Without picks the target is cleared and the rows stay as they are. A single row takes the
    // first pick alone, while "many" appends a row for each. `target` still holds this render's
    // value after `setTarget`, so it can be read below.
    land(picks: readonly IngredientPick[]) {
      const [first] = picks
      setTarget(undefined)
      if (!target || !first) return
      if (target === 'many') {
        const added = picks.map(rowOf)
        setRows([...form.rows, ...added])
        focus.after(added[0] && { key: added[0].key, field: 'qty' })
      } else {
        setRows(form.rows.map((row) => (row.key === target.key ? rowWith(row, first, catalog) : row)))
        focus.after({ key: target.key, field: 'qty' })
      }
    },
    leavePicker() {
      setTarget(undefined)
      choice.closed()
    },
    change: (key: string, fields: Partial<RecipeRow>) =>
      setRows(form.rows.map((row) => (row.key === key ? { ...row, ...fields } : row))),
    remove: (key: string) => setRows(form.rows.filter((row) => row.key !== key)),
  }
}
