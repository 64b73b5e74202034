/** The script of a demo shop: what happens at which hour, told in any order and played in that of time. */
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { at } from './stamps'

type Step = { readonly at: IsoTime; readonly run: () => void }

export type Script = ReturnType<typeof createScript>

export function createScript(firstNumber: number) {
  const steps: Step[] = []
  return {
    /** The next number of each kind of paper: they rise as the script is played. */
    next: { invoice: firstNumber, receipt: 1, payout: 1, purchase: 1 },

    on(day: IsoDay, hour = 10, minute = 0, run: () => void): void {
      steps.push({ at: at(day, hour, minute), run })
    },

    /** Steps at the same time are played in the order in which they were told. */
    play(): void {
      for (const { run } of steps.sort((a, b) => compareText(a.at, b.at))) run()
    },
  }
}
