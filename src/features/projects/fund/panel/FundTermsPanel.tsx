/** How the contractor earns on the client's money, changed where it stands. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { FundFigures } from '@/core/projects/fund/fundFigures'
import {
  costBearerLabel,
  earnLabel,
  earnsFixedFee,
  earnsPercent,
  FEE_WHEN_OPTIONS,
  type FundTerms,
  NO_AGREED_PRICE,
} from '@/core/projects/fund/fundTerms'
import { formatPercent } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useMoneyText } from '@/store/views/moneyText'
import { Panel } from '@/ui/panels/Panel'
import { StatementRow } from '@/ui/panels/statement'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TermsForm } from './TermsForm'

/**
 * Shows the terms or, in the same panel, the form that changes them. The rows are drawn from the
 * terms in the fund, while TermsForm reads the stored contract for itself and needs the project
 * alone.
 */
export function FundTermsPanel({ project, fund: { terms } }: { project: Project; fund: FundFigures }) {
  const mayManage = useMayManageContracts()
  // The form is mounted only while this is true, so each opening builds its draft from the
  // contract as it stands at that moment. Saving and cancelling both end in onDone, which brings
  // the rows back.
  const [isEditing, setEditing] = useState(false)
  // Offered to those who may manage contracts, and withdrawn while the form is open, since the
  // form has its own buttons.
  const edit = { label: 'تعديل', accessibilityLabel: 'تعديل طريقة الأتعاب', onPress: () => setEditing(true) }
  return (
    <Panel
      title="طريقة الأتعاب"
      icon="hand-shake"
      hint={earnLabel(terms.earn)}
      action={mayManage && !isEditing ? edit : undefined}
    >
      {isEditing ? <TermsForm project={project} onDone={() => setEditing(false)} /> : <Terms terms={terms} />}
    </Panel>
  )
}

/**
 * Draws the rows that fit the way of earning. Percent and fixed fee are asked about separately, so
 * a way of earning that answers to both gets both rows. The warning level and the bearers of the
 * costs are shown in every case.
 */
function Terms({ terms }: { terms: FundTerms }) {
  const { c } = useTheme()
  const written = useMoneyText()
  // feeWhen is a stored value, and its words are looked up in FEE_WHEN_OPTIONS. A value that
  // matches no option leaves the fee's row without a hint.
  const { earn, feePct, fee, feeWhen, price, lowPct, labourOn, materialsOn } = terms
  // A price of 0 under this way of earning means that none was agreed. The row then shows a dash
  // instead of a zero sum, and NO_AGREED_PRICE stands in bold below. Under the other ways of
  // earning the price is ignored.
  const isUnpriced = earn === 'price' && price === 0
  return (
    <>
      {earnsPercent(earn) && <StatementRow label="النسبة" value={`${formatPercent(feePct)}%`} divided />}
      {earnsFixedFee(earn) && (
        <StatementRow
          label="الأتعاب الثابتة"
          value={written(fee)}
          hint={FEE_WHEN_OPTIONS.find(({ value }) => value === feeWhen)?.label}
          divided
        />
      )}
      {earn === 'price' && (
        <StatementRow label="السعر المتفق عليه" value={isUnpriced ? '-' : written(price)} divided />
      )}
      <StatementRow
        label="التنبيه"
        value={`${formatPercent(lowPct)}%`}
        hint={`أقل من ${formatPercent(lowPct)}% من آخر عهدة`}
        divided
      />
      <View style={[styles.notes, { borderColor: c.ruleSoft }]}>
        {isUnpriced && (
          <Text bold size={13} tone={c.warn}>
            {NO_AGREED_PRICE}
          </Text>
        )}
        <Muted>
          {`أجور العمالة ${costBearerLabel(labourOn)} · مصروفات المواد ${costBearerLabel(materialsOn)}`}
        </Muted>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  notes: { gap: 4, paddingHorizontal: 14, paddingVertical: 12, borderTopWidth: StyleSheet.hairlineWidth },
})
