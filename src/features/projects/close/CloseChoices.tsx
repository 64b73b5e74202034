/*
 * Holds the controls that decide what a closing shows: which days, totals or details, and one
 * project or all. None of them keeps the choice itself. Each draws the value it is given and
 * reports a change to its parent, which has to pass the new value back for the control to move.
 */
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { useRecord } from '@/store/state/snapshot'
import { useWords } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { TextLink } from '@/ui/forms/TextLink'
import { DayField } from '@/ui/pickers/DayField'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CLOSE_PERIODS, type ClosePeriod } from './closeDays'

/**
 * The period travels as a whole: a change reports a full new period, not just the part that was
 * touched.
 */
type PeriodChoiceProps = { period: ClosePeriod; onChange: (period: ClosePeriod) => void }

/** Which days are closed. */
export function PeriodChoice({ period, onChange }: PeriodChoiceProps) {
  // Changing the kind spreads the old period, so custom days survive a switch to another kind and
  // back. The two day fields appear for the custom kind only, and nothing here keeps "from" before
  // "to".
  return (
    <>
      <Segmented
        options={CLOSE_PERIODS}
        value={period.kind}
        onChange={(kind) => onChange({ ...period, kind })}
      />
      {period.kind === 'custom' && (
        <View style={styles.days}>
          <View style={styles.day}>
            <DayField
              label="من"
              flow={false}
              value={period.from}
              onChange={(from) => onChange({ ...period, from })}
            />
          </View>
          <View style={styles.day}>
            <DayField
              label="إلى"
              flow={false}
              value={period.to}
              onChange={(to) => onChange({ ...period, to })}
            />
          </View>
        </View>
      )}
    </>
  )
}

/**
 * Chooses between a total for each project (false) and the details (true).
 */
export function ViewChoice({ detail, onChange }: { detail: boolean; onChange: (detail: boolean) => void }) {
  const { project } = useWords()
  const options = [
    { value: false, label: `إجمالي لكل ${project}` },
    { value: true, label: 'تفصيل كل عهدة' },
  ]
  return <Segmented options={options} value={detail} onChange={onChange} />
}

/** The one project that is shown, and the way back to all. */
export function OneProject({ id, onAll }: { id: RecordId; onAll: () => void }) {
  const { c } = useTheme()
  const { projectThe, projects } = useWords()
  // The name is empty when the record is not found, and the line then shows the word for a project
  // with nothing after its colon.
  const name = useRecord('projects', id)?.name ?? ''
  return (
    <View style={[styles.one, { backgroundColor: c.accentSoft }]}>
      <Text grow bold size={14} numberOfLines={2} tone={c.accentFg}>
        {`${projectThe}: ${name}`}
      </Text>
      <View>
        <TextLink label={`كل ${projects}`} onPress={onAll} />
      </View>
    </View>
  )
}

/**
 * Both day fields have a flex of 1, so they share the row's width equally.
 */
const styles = StyleSheet.create({
  days: { flexDirection: 'row', gap: 10, paddingHorizontal: 16 },
  day: { flex: 1 },
  one: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 14,
    borderRadius: 14,
  },
})
