/** Two questions about runs that lie in the past: of a new schedule, and of a pause that ends. */
import { useState } from 'react'

import { counted, NOUNS } from '@/core/values/counted'
import { formatDay, type IsoDay } from '@/core/values/days'
import { useSetting } from '@/store/views/settings'
import { OptionRows } from '@/ui/forms/OptionRows'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { SheetButtons } from './SheetButtons'

/**
 * Shared by both questions, so that leaving the runs due has the same value and wording in each.
 */
const AS_DUE = { value: 'due', label: 'أضفها إلى المستحق' } as const

const PAST_OPTIONS = [{ value: 'handled', label: 'سجّلتها من قبل، ابدأ من القادم' }, AS_DUE] as const

/**
 * Only what the sheet shows. The form's own question also carries the input and the last run, and
 * can be passed as it is.
 */
export type PastStart = { readonly count: number; readonly first: IsoDay }

type PastStartSheetProps = {
  past: PastStart | undefined
  onClose: () => void
  onAnswer: (areHandled: boolean) => void
}

/**
 * Hands back true when the past runs were settled before and false when they are to become due.
 * Closing gives no answer at all, so the caller must treat it as a step back and not as a choice.
 */
export function PastStartSheet({ past, onClose, onAnswer }: PastStartSheetProps) {
  const dateFormat = useSetting('dateFormat')
  const [choice, setChoice] = useState<'handled' | 'due'>('handled')
  // There is no description while past is undefined, which is also when the sheet is hidden.
  const runs = past && `${counted(past.count, NOUNS.run)} بين ${formatDay(past.first, dateFormat)} واليوم.`
  return (
    <ExpenseSheet visible={Boolean(past)} title="أول موعد في الماضي" description={runs} onClose={onClose}>
      <OptionRows value={choice} onChange={setChoice} options={PAST_OPTIONS} />
      <SheetButtons label="حفظ" onPress={() => onAnswer(choice === 'handled')} onClose={onClose} />
    </ExpenseSheet>
  )
}

const MISSED_OPTIONS = [{ value: 'skip', label: 'تخطَّها' }, AS_DUE] as const

type ResumeSheetProps = {
  visible: boolean
  /** How many runs fell into the pause. */
  missed: number
  onClose: () => void
  onAnswer: (skip: boolean) => void
}

/**
 * The answer is true for skipping the missed runs and false for adding them to what is due. The
 * sheet changes nothing itself; the caller resumes the schedule with that answer.
 */
export function ResumeSheet({ visible, missed, onClose, onAnswer }: ResumeSheetProps) {
  // Skipping is preselected, so confirming without a change adds no missed runs to what is due.
  const [choice, setChoice] = useState<'skip' | 'due'>('skip')
  return (
    <ExpenseSheet
      visible={visible}
      title={`فاتت ${counted(missed, NOUNS.run)} أثناء الإيقاف`}
      onClose={onClose}
    >
      <OptionRows value={choice} onChange={setChoice} options={MISSED_OPTIONS} />
      <SheetButtons label="استأنف" onPress={() => onAnswer(choice === 'skip')} onClose={onClose} />
    </ExpenseSheet>
  )
}
