/** Sells a term of a plan to a member, or to somebody who becomes one with it. */

import { plansOnSale } from '@/core/memberships/memberships'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { MembershipsGate } from '@/features/memberships/MembershipsGate'
import { openPlans } from '@/features/memberships/memberPages'
import { useCapabilities } from '@/store/team/capabilities'
import { useCustomers } from '@/store/views/lists'
import { useMemberBooks, useMemberPlans } from '@/store/views/memberships'
import { Gated } from '@/ui/page/Gated'
import { StatePage } from '@/ui/page/StatePage'
import { TermSaleForm } from './TermSaleForm'

const TITLE = 'اشتراك جديد'

/**
 * The sale sits below two gates, the module and then the right to sell, and its hooks run only
 * when both render their children.
 */
export function NewSubscription({ customerId }: { customerId?: RecordId }) {
  return (
    <MembershipsGate title={TITLE}>
      <Gated can="sell" title={TITLE}>
        <Sale customerId={customerId} />
      </Gated>
    </MembershipsGate>
  )
}

function Sale({ customerId }: { customerId?: RecordId }) {
  const { manageCatalogue } = useCapabilities()
  const plans = useMemberPlans()
  const customers = useCustomers()
  const areMembersLoaded = useMemberBooks() !== undefined
  // The form takes its starting member when it mounts, so the customers must be there first, or a
  // known member would be missed. The member books are only waited for; their content is not used
  // here.
  if (!plans || !customers || !areMembersLoaded) return <StatePage title={TITLE} />

  const onSale = plansOnSale(plans)
  // Plans may exist and still none be on sale. The page then explains this, and offers the way to
  // the plans only to those who can change them.
  if (onSale.length === 0) {
    return (
      <StatePage
        title={TITLE}
        empty={{
          icon: 'calendar',
          title: 'لا توجد خطط للبيع',
          body: 'كل اشتراك يُباع من خطة: شهري، 3 أشهر، أو عدد زيارات.',
          ...(manageCatalogue && { action: 'خطط الاشتراك', onAction: openPlans }),
        }}
      />
    )
  }
  // An id that is not among the customers gives no preset, and the form opens with no member
  // chosen. Only id and name are handed on.
  const member = byId(customers).get(customerId ?? '')
  return <TermSaleForm title={TITLE} plans={onSale} preset={member && { id: member.id, name: member.name }} />
}
