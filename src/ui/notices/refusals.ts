/** What the user is told when a save fails: a rule's own sentence, what ails his device, or else the screen's words. */
import { LedgerRefusal } from '@/core/values/refusal'
import { showAlert } from '@/platform/device/alerts'
import { deviceProblem, reasonOf } from '@/store/writes/refusalCode'

export function refusalText(error: unknown, fallback = 'تعذّر الحفظ. حاول مجددًا.'): string {
  return reasonOf(error, fallback)
}

export function alertRefusal(error: unknown, title = 'تعذّر الحفظ', body = 'حاول مجددًا.'): void {
  showAlert(
    error instanceof LedgerRefusal
      ? { title: 'لا يمكن ذلك', message: error.message }
      : { title, message: deviceProblem(error) ?? body },
  )
}
