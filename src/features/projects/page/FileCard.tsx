/** The head of a project's file: how far it has got, and what is billed, collected and owed. */
import { StyleSheet, View } from 'react-native'

import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { type Project, projectStatus, projectStatusLabel } from '@/core/projects/project'
import type { ProjectFigures } from '@/core/projects/projectFigures'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { STATUS_TONE } from '@/features/projects/projectLook'
import { useContract, useProjectFigures } from '@/store/views/projects'
import { useSetting, useWords } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Stat } from '@/ui/panels/Stat'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Waits for the figures here, so that Standing can take them as given and needs no checks for
 * missing amounts.
 */
export function FileCard({ project }: { project: Project }) {
  const figures = useProjectFigures(project)
  return figures ? <Standing project={project} figures={figures} /> : <LoadingCard />
}

function Standing({ project, figures }: { project: Project; figures: ProjectFigures }) {
  const { c } = useTheme()
  const { customer } = useWords()
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  const status = projectStatus(project)
  const { startOn, endOn, notes } = project
  const { contract, invoiced, collected, owed, held, advanceLeft, toBill } = figures
  const isFunded = isClientFunded(project)
  // Matters only for a client-funded project, where it picks between the agreed price and the
  // estimated cost as the first label. If the contract is not there, the comparison is false and
  // the label is the estimate.
  const isPrice = useContract(project.id)?.earn === 'price'
  // True when either amount is above zero, and it changes how the debt is told. With held at 0 and
  // advanceLeft at 2,000, the owed tile is named as due now and both extra tiles appear, the held
  // one showing zero. With neither, the owed tile is simply what remains on the customer and the
  // extra tiles are left out.
  const heldBack = held > 0 || advanceLeft > 0
  // A missing date leaves an empty entry, which the filter drops before joining. With only endOn
  // set, the line shows the delivery alone, without a stray dot.
  const days = [startOn && `بدأ ${formatDayShort(startOn)}`, endOn && `التسليم ${formatDayShort(endOn)}`]
  // A contract of 0 is read as not written yet, so the tile shows a dash and not a zero amount.
  // For a project that is not funded by the client, the hint says so too, or gives what is left to
  // bill once there is a value. The owed tile takes the debt colour only above zero; zero or less
  // is muted.
  return (
    <View style={styles.file}>
      <View style={styles.status}>
        <Chip tone={STATUS_TONE[status]}>{projectStatusLabel(status)}</Chip>
        <Muted size={12.5}>{days.filter(Boolean).join(' · ')}</Muted>
      </View>
      {notes ? <Muted>{notes}</Muted> : null}
      <TourAnchor id="project.file" style={styles.tiles}>
        <Stat
          label={isFunded ? (isPrice ? 'السعر المتفق عليه' : 'التكلفة التقديرية') : 'قيمة العقد'}
          value={contract === 0 ? '-' : money(contract)}
          hint={isFunded ? undefined : contract === 0 ? 'لم تُكتب بعد' : `باقي للفوترة ${money(toBill)}`}
        />
        <Stat label="فُوتر" value={money(invoiced)} />
        <Stat label="حُصّل" value={money(collected)} tone={c.paid} />
        <Stat
          label={heldBack ? 'مستحق الآن' : `باقي على ال${customer}`}
          value={money(owed)}
          tone={owed > 0 ? c.debt : c.muted}
        />
        {heldBack && (
          <>
            <Stat label="دفعة مقدمة لم تُسترد" value={money(advanceLeft)} hint="تُسترد من المستخلصات القادمة" />
            <Stat label={`المبلغ المحجوز لدى ال${customer}`} value={money(held)} hint="غير مستحق بعد" />
          </>
        )}
      </TourAnchor>
    </View>
  )
}

const styles = StyleSheet.create({
  file: { gap: 10 },
  status: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
