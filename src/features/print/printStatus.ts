/** What is said of a print beside the button that began it. */
import type { PrintOutcome } from './printing'

/** Why a document did not get out. No other printer would help a file: `failure` tells what could not be made ready. */
export function unsentStatus(
  outcome: PrintOutcome | 'running' | undefined,
  failure = 'تعذّر تجهيز المستند. حاول مجددًا.',
): string | undefined {
  if (typeof outcome !== 'object') return undefined
  if (outcome.kind === 'refused') return outcome.sentence
  return outcome.kind === 'failed' ? failure : undefined
}

const PAD_PRINTED = 'طُبعت على ورق مطبوع مسبقًا، بدون الترويسة والشعار.'

/** Nothing where there is nothing to say. */
export function printStatus(state: PrintOutcome | 'running' | undefined, copies: number): string | undefined {
  if (!state) return undefined
  if (state === 'running') return 'جارٍ تجهيز الطباعة…'
  switch (state.kind) {
    case 'printed': {
      const sent = copies === 2 ? 'أُرسلت نسختان إلى الطابعة' : 'أُرسلت إلى الطابعة'
      return state.onPad ? `${sent}. ${PAD_PRINTED}` : sent
    }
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
