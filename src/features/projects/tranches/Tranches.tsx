/** A project's payment plan: what was agreed, what was billed, and what came in. */
import { router } from 'expo-router'
import { Fragment, useState } from 'react'

import { invoiceTranche } from '@/books/projects/tranches'
import type { TrancheView } from '@/core/projects/contract/tranches'
import type { Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { sumOf } from '@/core/values/numbers'
import { AdvanceForm } from '@/features/projects/contract/AdvanceForm'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useAdvance } from '@/store/views/holds'
import { useMoneyText } from '@/store/views/moneyText'
import { useTranches } from '@/store/views/projects'
import { useHasModule, useWords } from '@/store/views/settings'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { TrancheForm } from './TrancheForm'
import { TrancheRow } from './TrancheRow'

/**
 * The module is checked outside PaymentPlan, so the plan and the advance are not read at all where
 * payment plans are switched off.
 */
export function Tranches({ project }: { project: Project }) {
  return useHasModule('paymentPlans') ? <PaymentPlan project={project} /> : null
}

function PaymentPlan({ project }: { project: Project }) {
  const { projectThe } = useWords()
  const mayManage = useMayManageContracts()
  const written = useMoneyText()
  const plan = useTranches(project)
  const advance = useAdvance(project)
  // One value covers three cases: undefined keeps the form closed, 'new' opens it blank, and a
  // tranche opens it for changing that one.
  const [edited, setEdited] = useState<TrancheView | 'new'>()
  // Holds the id of the tranche whose advance form stands open beneath its row. As there is a
  // single id, opening the form at another row closes the first.
  const [received, setReceived] = useState<RecordId>()
  // The flag is shared by the whole plan: while one tranche is being billed, the links to bill,
  // collect, edit and delete are disabled in the other rows too.
  const { isBusy, run } = useOneAtATime()
  if (!plan) return <LoadingCard />

  const add = () => setEdited('new')
  // Goes to the new invoice only once invoiceTranche has returned its id. A failure is caught
  // inside the run and shown as an alert, so the user stays on the plan.
  const bill = (tranche: TrancheView) =>
    run(async () => {
      try {
        const id = await invoiceTranche(tranche, project)
        router.push({ pathname: '/invoice/[id]', params: { id } })
      } catch (error) {
        alertRefusal(error, 'تعذّرت الفوترة')
      }
    })

  // Both marks are needed: an ordinary collected tranche is not part of the advance and must not
  // count towards it.
  const isReceived = (tranche: TrancheView) => Boolean(tranche.advance && tranche.collectedOn)
  // Compares the whole plan, not one tranche. With advances of 6,000 and 4,000 marked as received,
  // the marks come to 10,000; if the books hold only 4,000, money is gone and the undo link
  // appears at both. Equal sums leave it hidden. The result is undefined while there is no advance
  // to compare, hence the Boolean where it is passed on.
  const isMoneyGone = advance && advance.received < sumOf(plan.filter(isReceived), ({ value }) => value)

  // Adds up the entire plan, whatever the state of each tranche, so billed and collected ones
  // still count as planned.
  const planned = `${written(sumOf(plan, ({ value }) => value))} مخطط`
  // A contract value of zero is treated like a missing one, and the hint then gives the planned
  // sum alone.
  const ofContract = project.contractValue ? ` من ${written(project.contractValue)}` : ''
  return (
    <TourAnchor id="project.tranches">
      <Panel
        title={`دفعات ${projectThe}`}
        icon="calendar-date"
        hint={plan.length > 0 ? planned + ofContract : 'دفعة مقدمة، ودفعات حسب الإنجاز'}
        action={
          mayManage
            ? { label: 'دفعة', kind: 'add', accessibilityLabel: 'إضافة دفعة', onPress: add }
            : undefined
        }
      >
        {plan.length === 0 && (
          <PanelEmpty
            title="لا دفعات بعد"
            body="اكتب جدول الدفعات كما في العقد لتعرف ما فات موعده."
            action={mayManage ? 'أضف دفعة' : undefined}
            onAction={add}
          />
        )}
        {plan.map((tranche) => (
          <Fragment key={tranche.id}>
            <TrancheRow
              tranche={tranche}
              mayManage={mayManage}
              isBusy={isBusy}
              isMoneyGone={Boolean(isMoneyGone)}
              onBill={() => bill(tranche)}
              onReceive={() => setReceived(tranche.id)}
              onEdit={() => setEdited(tranche)}
            />
            {received === tranche.id && (
              <AdvanceForm
                project={project}
                amount={tranche.value}
                trancheId={tranche.id}
                onDone={() => setReceived(undefined)}
              />
            )}
          </Fragment>
        ))}
      </Panel>
      {edited && (
        <TrancheForm
          project={project}
          tranche={edited === 'new' ? undefined : edited}
          onDone={() => setEdited(undefined)}
        />
      )}
    </TourAnchor>
  )
}
