/**
 * What stood on an account before the books, as it is typed: how much, and whose it was. The text of the whole begins with a
 * minus where a customer had money here, or a supplier owed some.
 */
import type { PartyKind } from './partyEntry'

export const OPENING_SIDES = {
  customer: [
    { value: '', label: 'عليه' },
    { value: '-', label: 'له' },
  ],
  supplier: [
    { value: '', label: 'له عندك' },
    { value: '-', label: 'لك عنده' },
  ],
} as const

type Sign = (typeof OPENING_SIDES)[PartyKind][number]['value']

export function openingSide(party: PartyKind, text: string, change: (text: string) => void) {
  const sign: Sign = text.startsWith('-') ? '-' : ''
  const figure = text.slice(sign.length)
  return {
    figure,
    sign,
    word: OPENING_SIDES[party][sign ? 1 : 0].label,
    /** Whoever types a minus means the other side. */
    type: (typed: string) => change(typed.startsWith('-') ? typed : sign + typed),
    choose: (chosen: Sign) => change(chosen + figure),
  }
}

/** Why a new account can't begin with a balance: there is one of that name, which keeps its own. */
export function knownOpeningProblem(name: string): string {
  return `عندك «${name}» من قبل، فلم يُحفظ شيء. إن كان هذا شخصًا آخر، فأضف إلى اسمه ما يميّزه. وإن كان هو نفسه، فاكتب رصيده السابق في حسابه: الزر «…»، ثم «الرصيد السابق».`
}
