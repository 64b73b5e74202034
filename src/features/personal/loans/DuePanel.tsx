/*
 * Shows the day a loan is expected back and lets it be set, changed or removed. The panel's action
 * opens the day picker, and a picked day goes to onChange, while a press on the row of the present
 * day calls onChange with nothing. The day is read from the loan and not kept here, so the panel
 * shows a new one once the caller passes a changed loan.
 */
import { useState } from 'react'

import { loanDueWords, type PersonalLoan } from '@/core/personal/loans'
import { formatDay, type IsoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { DayPicker } from '@/ui/pickers/DayPicker'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** `onChange` without a day takes the due day back. */
type DuePanelProps = { loan: PersonalLoan; onChange: (day?: IsoDay) => void }

export function DuePanel({ loan, onChange }: DuePanelProps) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const format = useSetting('dateFormat')
  const [isPicking, setPicking] = useState(false)
  const { dueOn, overdue } = loan
  // The picker's visibility is state of this panel, so a pick has to close it here as well as
  // report the day.
  const pick = (day: IsoDay) => {
    setPicking(false)
    onChange(day)
  }
  return (
    <Panel
      title="موعد السداد"
      icon="calendar-date"
      action={{ label: dueOn ? 'غيّر' : 'حدّد', onPress: () => setPicking(true) }}
    >
      {dueOn ? (
        <PanelRow
          title={formatDay(dueOn, format)}
          subtitle={loanDueWords(loan, today)}
          subtitleColor={overdue ? c.debt : undefined}
          onPress={() => onChange()}
          trailing={
            <Text bold size={13} tone={c.debt}>
              إزالة
            </Text>
          }
        />
      ) : (
        <PanelEmpty title="بلا موعد" body="حدّد يومًا يُنتظر فيه السداد، فتظهر السلفة متأخرة إن فات." />
      )}
      <DayPicker
        future
        flow={false}
        visible={isPicking}
        title="موعد السداد"
        value={dueOn ?? today}
        onPick={pick}
        onClose={() => setPicking(false)}
      />
    </Panel>
  )
}
