/** What is said of a print beside the button that began it. */
import type { PrintOutcome } from './printing'

/** Said of a file that could not be made or sent: no other printer would help it. */
export const UNSENT = 'تعذّر تجهيز المستند. حاول مجددًا.'

/** Nothing where there is nothing to say. */
export function printStatus(state: PrintOutcome | 'running' | undefined, copies: number): string | undefined {
  if (!state) return undefined
  if (state === 'running') return 'جارٍ تجهيز الطباعة…'
  switch (state.kind) {
    case 'printed':
      return copies === 2 ? 'أُرسلت نسختان إلى الطابعة' : 'أُرسلت إلى الطابعة'
    case 'cancelled':
      return 'أُلغيت الطباعة'
    case 'failed':
      return state.reason === 'not-ready'
        ? 'تعذّر تجهيز الطباعة. حاول مجددًا.'
        : 'تعذّرت الطباعة. حاول مجددًا أو اختر طابعة أخرى.'
    case 'refused':
      return state.sentence
    default:
      return undefined
  }
}
