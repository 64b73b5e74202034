/*
 * Holds a promotion's form from opening to save. The values it opened with stay beside the typed
 * ones, and the difference between them decides whether leaving raises a question. A save reads
 * the form into an input, checks it, writes it and only then calls `onDone`.
 */
import { savePromotion } from '@/books/catalogue/promotions'
import { type Promotion, promotionProblem } from '@/core/catalogue/promotions'
import { isoDay } from '@/core/values/days'
import { isAlike } from '@/store/views/likeness'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { openPromotion, type PromotionForm, promotionInput } from './promotionForm'

export type PromotionEditing = ReturnType<typeof usePromotionForm>

export function usePromotionForm(promotion: Promotion | undefined, onDone: () => void) {
  const { opening, form, setForm } = useOpenForm(() => openPromotion(promotion, isoDay()))
  // Merges into the latest state rather than the rendered one, so two changes made before a render
  // both survive.
  const change = (fields: Partial<PromotionForm>) => setForm((before) => ({ ...before, ...fields }))
  const idOfNew = useKeptForm(`promotion ${promotion?.id}`, form, opening, change)
  useLeaveQuestion(!isAlike(form, opening, 2))
  const { isBusy, error, setError, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      const input = promotionInput(form)
      const problem = promotionProblem(input)
      // Ends the submit before anything is written, and `onDone` is not reached.
      if (problem) return setError(problem)
      await savePromotion({ ...input, id: promotion?.id, opened: promotion }, idOfNew)
      onDone()
    })

  return { form, change, isBusy, error, save }
}
