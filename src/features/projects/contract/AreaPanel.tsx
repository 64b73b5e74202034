/*
 * Shows how far a project priced by the square metre has come: the area done, the value of the
 * contract against what is billed, and the claims so far. All figures come ready from useArea, and
 * this code only writes them out. Whoever manages contracts can open the claim sheet from here,
 * which is given the same area and contract that the panel shows. Each claim in the list leads to
 * its invoice.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import {
  AREA_UNIT,
  type AreaClaim,
  type AreaFigures,
  areaNumber,
  formatArea,
} from '@/core/projects/contract/areaContract'
import type { Project } from '@/core/projects/project'
import { formatDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useMoneyText } from '@/store/views/moneyText'
import { useArea, useContract } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { ShareBar } from '@/ui/charts/ShareBar'
import { ActionTile } from '@/ui/controls/ActionTile'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { FittedFigure } from '@/ui/text/FittedFigure'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AreaClaimSheet } from './AreaClaimSheet'
import { Term, Terms } from './Terms'

/** How much of a project that is priced by the square metre is done and billed. */
export function AreaPanel({ project }: { project: Project }) {
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const mayManage = useMayManageContracts()
  const area = useArea(project)
  const contract = useContract(project.id)
  // Only the wish to claim is kept here. The sheet also asks for `mayManage` when it is drawn, so
  // it goes away if that right is lost while it is open.
  const [isClaiming, setClaiming] = useState(false)
  // Only an undefined contract holds the panel back; a null one would pass through and reach the
  // sheet as it is. The return comes after the hooks, so their order stays the same on every
  // render.
  if (!area || contract === undefined) return null
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  return (
    <Panel title="المساحة المنجزة" icon="scale" hint={`بالمتر · سعر المتر ${written(area.rate)}`}>
      <Done area={area} />
      <Terms>
        <Term label="قيمة العقد" figure={money(area.value)} />
        <Term label="فُوتر" figure={money(area.doneValue)} />
        <Term label="الباقي" figure={money(area.leftValue)} hint={formatArea(area.left)} />
      </Terms>
      {mayManage && (
        <View style={styles.action}>
          <ActionTile
            wide
            strong
            icon="document-add"
            label="مستخلص بالمتر"
            onPress={() => setClaiming(true)}
          />
        </View>
      )}
      {area.claims.length === 0 ? (
        <Quiet>لم يُفوتر شيء بعد. سجّل ما أُنجز بـ«مستخلص بالمتر»، ويُحسب بسعر المتر.</Quiet>
      ) : (
        <Text role="heading" aria-level={3} bold size={13} style={styles.heading}>
          المستخلصات بالمتر
        </Text>
      )}
      {area.claims.map((claim) => (
        <Claim key={claim.invoiceId} claim={claim} />
      ))}
      {isClaiming && mayManage && (
        <AreaClaimSheet
          project={project}
          area={area}
          contract={contract}
          onClose={() => setClaiming(false)}
        />
      )}
    </Panel>
  )
}

/**
 * The text gives the percentage as it is, while the bar is held between 0 and 1. When more is done
 * than was agreed, 120% is still written as 120% but the bar stops at full. The bar is hidden from
 * screen readers because the text above it already says the same.
 */
function Done({ area: { done, total, pct } }: { area: AreaFigures }) {
  const { c } = useTheme()
  return (
    <View style={styles.done}>
      <Muted>المنجز</Muted>
      <FittedFigure size={28} unit={AREA_UNIT}>
        {areaNumber(done)}
      </FittedFigure>
      <Muted>{`من ${formatArea(total)} · ${pct}%`}</Muted>
      <View aria-hidden style={styles.bar}>
        <ShareBar share={clamp(pct / 100, 0, 1)} colour={c.accent} />
      </View>
    </View>
  )
}

/**
 * A claim with an area below zero is a return. An area of -12 is titled as a return of 12, and its
 * amount is drawn without a sign in the warning tone, so the title and the colour carry the
 * direction. The invoice number is left out of the subtitle when there is none.
 */
function Claim({ claim: { invoiceId, date, number, area, amount } }: { claim: AreaClaim }) {
  const { c } = useTheme()
  const measured = formatArea(Math.abs(area))
  const isReturn = area < 0
  return (
    <PanelRow
      title={isReturn ? `راجع ${measured}` : measured}
      subtitle={[formatDay(date), number && `#${number}`].filter(Boolean).join(' · ')}
      trailing={<Amount value={Math.abs(amount)} tone={isReturn ? c.warn : undefined} />}
      onPress={() => router.push({ pathname: '/invoice/[id]', params: { id: invoiceId } })}
    />
  )
}

const styles = StyleSheet.create({
  done: { gap: 2, paddingHorizontal: 14, paddingBottom: 14 },
  bar: { flexDirection: 'row', marginTop: 8 },
  action: { flexDirection: 'row', paddingHorizontal: 14, paddingBottom: 14 },
  heading: { paddingHorizontal: 14, paddingBottom: 8 },
})
