/** What the club offers its members. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { type MemberPlan, planLength } from '@/core/memberships/memberships'
import { MembershipsGate } from '@/features/memberships/MembershipsGate'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCapabilities } from '@/store/team/capabilities'
import { useMemberPlans } from '@/store/views/memberships'
import { Chip } from '@/ui/controls/Chip'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { PlanForm } from './PlanForm'

const TITLE = 'خطط الاشتراك'
/**
 * Names both the header button and the action of the empty page, which open the same blank form.
 */
const NEW = 'خطة جديدة'

export function Plans() {
  return (
    <MembershipsGate title={TITLE}>
      <PlanList />
    </MembershipsGate>
  )
}

/**
 * Shows the plans, with the form above them while one is being added or changed. Without the right
 * to manage the catalogue the header button, the empty page's action and the row presses all fall
 * away, so the form cannot be opened and the list is for reading only.
 */
function PlanList() {
  const { c } = useTheme()
  const { manageCatalogue } = useCapabilities()
  const plans = useMemberPlans()
  // Undefined means no form, 'new' a blank one, and a plan the form filled with that plan. Closing
  // the form, by saving or cancelling, sets it back to undefined.
  const [edited, setEdited] = useState<MemberPlan | 'new'>()
  // Has to stay below the hooks, since React needs them called in the same order on every render.
  if (!plans) return <StatePage title={TITLE} />
  const add = () => setEdited('new')

  // An open form hides the header button and the empty page, so neither can ask for a second one.
  // The rows stay pressable: picking another plan changes the key, and React mounts a new form
  // with that plan's values instead of keeping the fields of the previous one.
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        back
        action={
          manageCatalogue &&
          !edited && (
            <TourAnchor id="plans.new">
              <IconButton label={NEW} onPress={add}>
                <LineIcon name="plus" stroke={2.6} color={c.accentFg} />
              </IconButton>
            </TourAnchor>
          )
        }
      />
      <FormScroll contentContainerStyle={styles.page}>
        {edited && (
          <PlanForm
            key={edited === 'new' ? edited : edited.id}
            plan={edited === 'new' ? undefined : edited}
            onClose={() => setEdited(undefined)}
          />
        )}
        {plans.length > 0 ? (
          <TourAnchor id="plans.list">
            <Panel title="الخطط" icon="ticket" count={plans.length}>
              {plans.map((plan) => (
                <PlanRow key={plan.id} plan={plan} onPress={manageCatalogue ? setEdited : undefined} />
              ))}
            </Panel>
          </TourAnchor>
        ) : (
          !edited && (
            <EmptyState
              icon="calendar"
              title="لا توجد خطط بعد"
              body="أضف الخطط التي تبيعها: شهري، 3 أشهر، 6 أشهر، سنوي، أو عدد زيارات."
              action={manageCatalogue ? NEW : undefined}
              onAction={add}
            />
          )
        )}
      </FormScroll>
      <ModuleTour id="memberPlans" />
    </Screen>
  )
}

/**
 * Without a handler the row receives undefined rather than a function that does nothing. The chip
 * asks for an explicit false, the same reading PlanForm gives the flag, so a plan without it is
 * shown as available.
 */
function PlanRow({ plan, onPress }: { plan: MemberPlan; onPress?: (plan: MemberPlan) => void }) {
  return (
    <PanelRow
      title={plan.name}
      subtitle={planLength(plan)}
      trailing={
        <>
          {plan.active === false && <Chip>موقوفة</Chip>}
          <Amount value={plan.price} />
        </>
      }
      onPress={onPress && (() => onPress(plan))}
    />
  )
}

const styles = StyleSheet.create({ page: { gap: 14, padding: 16, paddingTop: 4 } })
