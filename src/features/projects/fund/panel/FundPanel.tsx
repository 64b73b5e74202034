/** What is left of the client's money, and all that can be done with it. */
import { StyleSheet, View } from 'react-native'

import { type FundFigures, fundUsedElsewhere } from '@/core/projects/fund/fundFigures'
import { earnLabel } from '@/core/projects/fund/fundTerms'
import { formatPercent } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { fundReading, usedShare } from '@/features/projects/fund/fundReading'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useCreditOf } from '@/store/views/parties'
import { useWords } from '@/store/views/settings'
import { ShareBar } from '@/ui/charts/ShareBar'
import { FigureRow, LabelledAmount } from '@/ui/panels/figures'
import { Panel } from '@/ui/panels/Panel'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FundActions } from './FundActions'

type FundPanelProps = { project: Project; fund: FundFigures }

/**
 * Stacks the parts of the panel, each of which reads the fund by itself and may draw nothing.
 */
export function FundPanel({ project, fund }: FundPanelProps) {
  const { terms, left, low } = fund
  // fundReading gives no tone to a fund that is neither overspent nor low, and the panel then
  // falls back to the accent colour.
  const { tone = 'accent' } = fundReading(left, { low })
  return (
    <Panel title="العهدة" icon="wallet" tone={tone} hint={`عهدة من العميل · ${earnLabel(terms.earn)}`}>
      <View style={styles.body}>
        <Left fund={fund} />
        <Figures fund={fund} />
        <UsedElsewhere project={project} fund={fund} />
        <Notes fund={fund} />
        <FundActions project={project} fund={fund} />
      </View>
    </Panel>
  )
}

type PartProps = { fund: FundFigures }

/**
 * The amount left in large type, with the bar of what is used. The amount comes without a sign, so
 * the label and the colour must tell an overspent fund: -250 shows as 250 under the words for
 * overspending.
 */
function Left({ fund }: PartProps) {
  const { c } = useTheme()
  const { customer } = useWords()
  const { left, low, received } = fund
  const { label, amount, tone } = fundReading(left, { low })
  // Also keeps the bar for money spent before any batch came: with nothing received and -500 left,
  // usedShare gives 1 and the bar is full. With nothing received and nothing overspent there is no
  // bar.
  const isOverspent = left < 0
  return (
    <View style={styles.standing}>
      <Muted>{label}</Muted>
      <FittedMoney value={amount} size={30} tone={tone && c[tone]} />
      {isOverspent && <Text bold size={13} tone={c.debt}>{`المستحق على ال${customer}`}</Text>}
      {(received > 0 || isOverspent) && (
        <View aria-hidden style={styles.bar}>
          <ShareBar share={usedShare(fund)} colour={c[tone ?? 'accent']} />
        </View>
      )}
    </View>
  )
}

/**
 * The row has room for three figures. Once something was returned, that sum takes the place of the
 * earnings, which Notes then shows in a line of its own. Both places ask for seeCost, so the two
 * conditions must be changed together.
 */
function Figures({ fund: { received, spent, returned, earnings } }: PartProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  return (
    <FigureRow ruled>
      <LabelledAmount label="استُلم من العهدة" amount={received} size={16} />
      <LabelledAmount label="صُرف" amount={spent} size={16} />
      {returned > 0 ? (
        <LabelledAmount label="أُعيد إلى العميل" amount={returned} size={16} />
      ) : (
        seeCost && <LabelledAmount label="أتعابك" amount={earnings} size={16} tone={c.paid} />
      )}
    </FigureRow>
  )
}

/** Any sale on account is paid from the client's credit, in which his fund stands too. */
function UsedElsewhere({ project, fund }: FundPanelProps) {
  const { c } = useTheme()
  const { customer } = useWords()
  const written = useMoneyText()
  // Compares the fund with the whole credit of the customer, which is why the project is needed
  // here besides the fund. A result of 0 draws nothing.
  const used = fundUsedElsewhere(fund, useCreditOf(project.customerId))
  if (used === 0) return null
  return (
    <Text bold size={13} tone={c.warn}>
      {`استُخدم جزء من العهدة خارج المشروع (${written(used)}): رصيد ال${customer} أقل مما بقي منها.`}
    </Text>
  )
}

/** What the figures alone don't tell. */
function Notes({ fund }: PartProps) {
  const { c } = useTheme()
  const { customer } = useWords()
  const { seeCost } = useCapabilities()
  const written = useMoneyText()
  // The sums borne and unbilled are tested against 0 and not for being above it, so a negative one
  // is shown as well. The warning of a low fund is left out below 0, where Left already says that
  // it is overspent.
  const { terms, returned, earnings, borne, low, left, batches, unbilled } = fund
  // A cost that the contractor doesn't bear leaves false in its place, which is filtered out
  // before joining, so one bearer reads without the word for "and".
  const bearers = [
    terms.labourOn === 'contractor' && 'العمالة',
    terms.materialsOn === 'contractor' && 'المواد',
  ]
  return (
    <>
      {seeCost && returned > 0 && <Muted>{`أتعابك حتى الآن ${written(earnings)}`}</Muted>}
      {seeCost && borne !== 0 && (
        <Muted>
          {`تتحملها الشركة من أتعابها (${bearers.filter(Boolean).join(' و')}) ${written(borne)}، لا تظهر في كشف العميل`}
        </Muted>
      )}
      {low && left >= 0 && (
        <Text bold size={13} tone={c.warn}>
          {`الباقي من العهدة أقل من ${formatPercent(terms.lowPct)}% من آخر عهدة. اطلب عهدة جديدة.`}
        </Text>
      )}
      {batches.length === 0 && (
        <Muted>{`لم تُستلم عهدة بعد، وكل مبلغ يسلّمه ال${customer} يُخصم منه ما يُصرف على المشروع.`}</Muted>
      )}
      {unbilled !== 0 && <Muted>{`مصروفات لم تدخل كشفًا بعد: ${written(unbilled)}`}</Muted>}
    </>
  )
}

const styles = StyleSheet.create({
  body: { gap: 14, paddingHorizontal: 14, paddingBottom: 14 },
  standing: { gap: 2 },
  bar: { flexDirection: 'row', marginTop: 8 },
})
