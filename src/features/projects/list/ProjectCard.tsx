/*
 * Draws one project in the list as a pressable row: its name, customer and site, its status, and
 * its money once the figures have loaded. ProjectCard reads the figures and passes them to
 * Figures, which chooses what to show by the user's capabilities and by how the project is funded.
 * The amounts are formatted here, while the sums themselves come from the store's view.
 */
import { StyleSheet, View } from 'react-native'

import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { type Project, projectStatus, projectStatusLabel } from '@/core/projects/project'
import type { ProjectFigures } from '@/core/projects/projectFigures'
import { formatDayShort } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { STATUS_TONE } from '@/features/projects/projectLook'
import { useProjectActions } from '@/features/projects/useProjectActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useProjectFigures } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { ShareBar } from '@/ui/charts/ShareBar'
import { Chip } from '@/ui/controls/Chip'
import { FigureRow, Labelled } from '@/ui/panels/figures'
import { RecordRow } from '@/ui/rows/RecordRow'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ProjectCardProps = {
  project: Project
  /** A planned payment is past its day. */
  isLate: boolean
}

/**
 * The head is drawn at once from the project itself. The figures may still be undefined then, and
 * the part with the money is left out until they arrive.
 */
export function ProjectCard({ project, isLate }: ProjectCardProps) {
  const { c, cardShadow } = useTheme()
  const { id, name, customerName, site } = project
  const status = projectStatus(project)
  const figures = useProjectFigures(project)
  // Stays undefined while the figures load, which is not the same as 0, nothing owed.
  const owed = figures?.owed
  return (
    <View style={styles.place}>
      <RecordRow
        id={id}
        record={useProjectActions()(project, { owed, closable: owed !== 0 })}
        style={[styles.card, { backgroundColor: c.card, borderColor: c.ruleSoft, boxShadow: cardShadow }]}
        pressedStyle={{ backgroundColor: c.cardAlt }}
        containerStyle={styles.rounded}
      >
        <View style={styles.head}>
          <View style={styles.words}>
            <Text bold numberOfLines={1}>
              {name}
            </Text>
            <Muted size={12.5} numberOfLines={1}>
              {[customerName, site].filter(Boolean).join(' · ')}
            </Muted>
          </View>
          {isLate && <Chip tone="debt">دفعة متأخرة</Chip>}
          <Chip tone={STATUS_TONE[status]}>{projectStatusLabel(status)}</Chip>
        </View>
        {figures && <Figures project={project} figures={figures} />}
      </RecordRow>
    </View>
  )
}

/**
 * Shows three figures, and below them a bar with the share collected. The third figure depends on
 * seeCost: the profit for those who may see costs, and otherwise what is still to be collected.
 */
function Figures({ project, figures }: { project: Project; figures: ProjectFigures }) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  const { contract, collected, owed, profit } = figures
  // Gives the three figures the same look. Without a tone the text keeps its usual colour, as a
  // profit that is not negative does.
  const figure = (label: string, value: string, tone?: string) => (
    <Labelled label={label}>
      <FittedNum bold size={15} align="center" tone={tone} style={styles.figure}>
        {value}
      </FittedNum>
    </Labelled>
  )
  // Kept between 0 and 1 so that the bar cannot overflow. 30_000 collected of 40_000 gives 0.75,
  // shown as 75%, while 50_000 of 40_000 gives 1.25, which is cut to 1 and shown as 100%. With a
  // contract of 0 the division gives no usable number, but the bar and its caption are drawn only
  // when the contract is above 0.
  const share = Math.min(1, Math.max(0, collected / contract))
  // For a client-funded project the same amount is an estimated cost and not an agreed price, so
  // both the figure and the caption under the bar change their wording.
  const isEstimate = isClientFunded(project)
  // Part of the caption under the bar, so a project with no contract amount does not show its
  // handover day here.
  const handover = project.endOn ? ` · التسليم ${formatDayShort(project.endOn)}` : ''
  return (
    <>
      <FigureRow>
        {figure(
          isEstimate ? 'التكلفة التقديرية' : 'العقد',
          contract === 0 ? '-' : formatMoney(contract, decimals),
        )}
        {figure('حُصّل', formatMoney(collected, decimals), c.paid)}
        {seeCost
          ? figure('الربح', formatMoney(profit, decimals), profit < 0 ? c.debt : undefined)
          : figure('باقي', formatMoney(owed, decimals))}
      </FigureRow>
      {contract > 0 && (
        <View style={styles.progress}>
          <View style={styles.bar}>
            <ShareBar share={share} colour={c.paid} />
          </View>
          <Muted
            size={12}
          >{`حُصّل ${roundHalfUp(share * 100)}% من ${isEstimate ? 'التكلفة التقديرية' : 'العقد'}${handover}`}</Muted>
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  place: { paddingBottom: 10 },
  rounded: { borderRadius: 18 },
  card: { gap: 12, padding: 14, borderWidth: StyleSheet.hairlineWidth, borderRadius: 18 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  words: { flex: 1 },
  figure: { alignSelf: 'stretch' },
  progress: { gap: 6 },
  bar: { flexDirection: 'row' },
})
