/*
 * Lists the members that a search matched and hands the id of the pressed one to onPick. At the
 * door this stores the id beside the unchanged text, from which Answer can settle on that member.
 * Those without a subscription are listed too, with a line saying so.
 */
import type { MemberMatch } from '@/core/memberships/memberList'
import type { RecordId } from '@/core/records/record'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { SubStateChip, summaryLine } from '@/features/memberships/termParts'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'

type FoundProps = { matches: readonly MemberMatch[]; onPick: (customerId: RecordId) => void }

/** Several are meant by what was typed. */
export function Found({ matches, onPick }: FoundProps) {
  return (
    <Panel title="اختر المشترك" icon="users-group-rounded">
      {matches.map(({ customer, view }) => (
        <PanelRow
          key={customer.id}
          leading={<RecordPhoto kind="customer" id={customer.id} />}
          title={customer.name}
          subtitle={view ? summaryLine(view) : 'لا يوجد اشتراك'}
          trailing={view && <SubStateChip view={view} />}
          onPress={() => onPick(customer.id)}
        />
      ))}
    </Panel>
  )
}
