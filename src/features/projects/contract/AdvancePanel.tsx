/*
 * Shows how much of an advance was received, taken back and still left, and lets whoever manages
 * contracts record what is outstanding. The amount still due steers the panel: it brings up the
 * button and the note, and fills in the form. The form opens inside the panel and hides the button
 * until it is done.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { isUnderWay, type Project } from '@/core/projects/project'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useAdvance } from '@/store/views/holds'
import { useMoneyText } from '@/store/views/moneyText'
import { useContract, useTranches } from '@/store/views/projects'
import { LabelledAmount } from '@/ui/panels/figures'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AdvanceForm } from './AdvanceForm'
import { Terms } from './Terms'

/** What the client paid ahead of the work, and what of it the claims have taken back. */
export function AdvancePanel({ project }: { project: Project }) {
  const { c } = useTheme()
  const mayManage = useMayManageContracts()
  const written = useMoneyText()
  const advance = useAdvance(project)
  const isLoading = useContract(project.id) === undefined
  // The first planned advance of the payment plan. Its id goes along with the receipt; when there
  // is none, the advance is recorded without a payment of the plan.
  const planned = useTranches(project)?.find((tranche) => tranche.advance && tranche.state === 'planned')
  const [isReceiving, setReceiving] = useState(false)
  // Stands after all the hooks, since an early return above any of them would change their order
  // between renders. An advance neither agreed nor received draws no panel, but one received
  // without being agreed still does.
  if (!advance || isLoading || (advance.agreed === 0 && advance.received === 0)) return null

  const { agreed, received, recovered, left, missing, usedElsewhere } = advance
  // Never below zero: 10000 agreed and 4000 received leave 6000 due, while 12000 received gives 0,
  // which removes both the button and the note.
  const due = Math.max(0, agreed - received)
  const receive = {
    label: 'سجّل',
    kind: 'add',
    accessibilityLabel: 'سجّل الدفعة المقدمة',
    onPress: () => setReceiving(true),
  } as const
  return (
    <Panel
      title="الدفعة المقدمة"
      icon="hand-money"
      action={mayManage && due > 0 && !isReceiving ? receive : undefined}
    >
      <Terms note="في رصيد العميل، ويُسترد جزء منها من كل مستخلص">
        <LabelledAmount label="استُلم" amount={received} />
        <LabelledAmount label="استُرد" amount={recovered} />
        <LabelledAmount label="لم تُسترد" amount={left} />
      </Terms>
      {due > 0 && <Quiet>{`في العقد ${written(agreed)}، لم يُستلم منها ${written(due)} بعد.`}</Quiet>}
      {missing > 0 && isUnderWay(project) && (
        <Text bold size={13} tone={c.warn} style={styles.warning}>
          {usedElsewhere > 0
            ? `استُخدم جزء من الدفعة المقدمة خارج المشروع (${written(usedElsewhere)}): رصيد العميل أقل مما بقي منها، فيقل الاسترداد في المستخلصات القادمة.`
            : `رصيد العميل أقل مما بقي من الدفعة المقدمة بـ ${written(missing)}، فيقل الاسترداد في المستخلصات القادمة.`}
        </Text>
      )}
      {isReceiving && (
        <AdvanceForm
          project={project}
          amount={due}
          trancheId={planned?.id}
          onDone={() => setReceiving(false)}
        />
      )}
    </Panel>
  )
}

const styles = StyleSheet.create({ warning: { paddingHorizontal: 14, paddingBottom: 12 } })
