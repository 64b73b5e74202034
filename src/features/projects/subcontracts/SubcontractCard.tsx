/*
 * Shows one contract with its figures and claims, and opens one form at a time to act on it. The
 * card reads the figures once and hands them down: to the stats, to the list of claims, and to the
 * forms as their limits or opening amounts. Which form is open is the card's own state; while one
 * is open the buttons are hidden, and done brings them back.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { supplierNameNow } from '@/core/parties/nameNow'
import { formatPercent } from '@/core/projects/percents'
import type { Subcontract, SubcontractFigures } from '@/core/projects/subcontracts/subcontracts'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useRecord } from '@/store/state/snapshot'
import { useSubcontractFigures } from '@/store/views/holds'
import { useSuppliers } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Stat } from '@/ui/panels/Stat'
import { SubAdvanceForm } from './SubAdvanceForm'
import { SubClaimForm } from './SubClaimForm'
import { SubClaims } from './SubClaims'
import { SubcontractForm } from './SubcontractForm'
import { SubReleaseForm } from './SubReleaseForm'

/**
 * One value instead of four flags, so two forms can't be open together.
 */
type Form = 'claim' | 'advance' | 'release' | 'contract'

/** One contract: where the business stands with the subcontractor, his claims, and what can be done next. */
export function SubcontractCard({ contract }: { contract: Subcontract }) {
  const mayManage = useMayManageContracts()
  const figures = useSubcontractFigures(contract)
  const [form, setForm] = useState<Form>()
  // Comes after the hooks, whose order must not change once the figures arrive.
  if (!figures) return null

  const done = () => setForm(undefined)
  // What was agreed less what was paid, not below 0: 10,000 agreed and 4,000 paid leaves 6,000,
  // while 12,000 paid leaves 0 and hides the button. It differs from advanceLeft, which is the
  // advance not yet recovered from his claims.
  const advanceDue = Math.max(0, figures.advanceAgreed - figures.advancePaid)
  // A finished contract takes no new claim or advance.
  const isOpen = contract.status !== 'done'
  // The release button doesn't ask whether the contract is open, since retention may still be held
  // once the work is done. The contract button stays as well, because the status is changed in
  // that form and a finished contract could not be reopened without it.
  return (
    <View>
      <Head contract={contract} />
      <Figures {...figures} />
      <SubClaims claims={figures.claims} mayManage={mayManage} />
      {mayManage && !form && (
        <View style={styles.actions}>
          {isOpen && (
            <Button variant="soft" onPress={() => setForm('claim')} style={styles.action}>
              مستخلص مقاول
            </Button>
          )}
          {isOpen && advanceDue > 0 && (
            <Button variant="secondary" onPress={() => setForm('advance')} style={styles.action}>
              دفعة مقدمة
            </Button>
          )}
          {figures.held > 0 && (
            <Button variant="secondary" onPress={() => setForm('release')} style={styles.action}>
              ادفع المحجوز
            </Button>
          )}
          <Button variant="secondary" onPress={() => setForm('contract')} style={styles.action}>
            العقد
          </Button>
        </View>
      )}
      {form === 'claim' && (
        <SubClaimForm contract={contract} advanceLeft={figures.advanceLeft} onDone={done} />
      )}
      {form === 'advance' && <SubAdvanceForm contract={contract} due={advanceDue} onDone={done} />}
      {form === 'release' && <SubReleaseForm contract={contract} held={figures.held} onDone={done} />}
      {form === 'contract' && (
        <SubcontractForm projectId={contract.projectId} contract={contract} onDone={done} />
      )}
    </View>
  )
}

function Head({ contract }: { contract: Subcontract }) {
  const { supplierId, scope, retentionPct, status } = contract
  // The trade is read from the supplier's record and not from the contract, so a change there
  // shows here; without a record it is simply absent.
  const trade = useRecord('suppliers', supplierId)?.trade
  // Trade and scope are joined when both are there, one stands alone, and the general words for a
  // subcontractor fill in when both are empty.
  const work = [trade, scope].filter(Boolean).join(' · ') || 'مقاول فرعي'
  // The name is looked up through the current suppliers. The held percentage joins the subtitle
  // when it isn't 0, and a press opens the supplier's page.
  return (
    <PanelRow
      title={supplierNameNow(contract, useSuppliers())}
      subtitle={retentionPct ? `${work} · محجوز ${formatPercent(retentionPct)}%` : work}
      subtitleLines={2}
      trailing={status === 'done' && <Chip tone="paid">مكتمل</Chip>}
      onPress={() => router.push({ pathname: '/supplier/[id]', params: { id: supplierId } })}
    />
  )
}

function Figures(figures: SubcontractFigures) {
  const { value, claimed, pct, held, advanceAgreed, advancePaid, advanceLeft, paid, owed } = figures
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  // The advance is shown when one was agreed or paid, so a payment without an agreement isn't
  // hidden. The amount is what is still to be recovered; the hint gives what was paid in total.
  // The hint of the balance mentions the advance once some of it was paid.
  return (
    <View style={styles.figures}>
      <Stat label="قيمة العقد" value={money(value)} />
      <Stat label="المنجز" value={money(claimed)} hint={`${pct}% من العقد`} />
      <Stat label="محجوز لديك" value={money(held)} hint="يُدفع له عند التسليم" />
      {(advanceAgreed > 0 || advancePaid > 0) && (
        <Stat label="دفعة مقدمة لم تُسترد" value={money(advanceLeft)} hint={`دُفع له ${money(advancePaid)}`} />
      )}
      <Stat label="مدفوع له" value={money(paid)} />
      <Stat
        label="باقي له"
        value={money(owed)}
        // The claim that he holds in his hand tells its own net, before what was paid.
        hint={advancePaid > 0 ? 'بعد كل ما دُفع له، والدفعة المقدمة منه' : 'بعد كل ما دُفع له'}
      />
    </View>
  )
}

/**
 * A basis of 40% puts two buttons on a row, and a last one left alone grows to the full width.
 */
const styles = StyleSheet.create({
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingHorizontal: 14, paddingBottom: 12 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingHorizontal: 14, paddingBottom: 14 },
  action: { flexGrow: 1, flexBasis: '40%' },
})
