/** One staff custody, as the office keeps it: what its holder has, every move, and what can be done with it. */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { isUnderWay, type Project } from '@/core/projects/project'
import type { CustodyFigures, CustodyLine, StaffCustody } from '@/core/projects/site/custody'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { CustodyCard } from '@/features/projects/site/CustodyCard'
import { SpendSheet } from '@/features/projects/site/SpendSheet'
import { useShopState } from '@/store/state/shopState'
import { useRecord } from '@/store/state/snapshot'
import { useRoster } from '@/store/team/useRoster'
import { useProjects } from '@/store/views/projects'
import { useSettingsLoaded } from '@/store/views/settings'
import { useCustodyFigures } from '@/store/views/sites'
import { useViewAs } from '@/store/writes/viewAs'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { CustodyForm } from './CustodyForm'
import { CustodyMoveSheet } from './CustodyMoveSheet'
import { CustodySteps } from './CustodySteps'
import { OfficeMoveRow } from './OfficeMoveRow'
import { StatementBar } from './StatementBar'
import { isCustodyAct } from './useCustodyActions'
import { FreshVoucher } from './Vouchers'

const TITLE = 'عهدة الموظفين'

/**
 * Stands in when the record comes back as null. Its button replaces the address, so going back
 * does not lead to the missing custody again.
 */
const GONE = {
  title: 'هذه العهدة غير موجودة',
  body: 'ربما حُذفت من جهاز آخر.',
  action: 'كل العهد',
  onAction: () => router.replace('/staff-custody'),
} as const

type CustodyAddress = {
  id: RecordId
  /** A step to begin with: "feed", "spend", "return" or "edit". */
  act?: string
}

/**
 * The hooks that read the custody sit in a child of Gated, so they run only when Gated draws its
 * children.
 */
export function CustodyPage(address: CustodyAddress) {
  return (
    <Gated can="manageExpenses" title={TITLE}>
      <LoadedCustody {...address} />
    </Gated>
  )
}

/**
 * Holds back the real page until everything it needs is there. Custody is mounted with complete
 * data, and so the first values of its state, and the forms it opens, never start from half-loaded
 * records.
 */
function LoadedCustody({ id, act }: CustodyAddress) {
  const custody = useUntilLeft(id, useRecord('staffCustodies', id))
  const figures = useCustodyFigures(custody)
  const projects = useProjects()
  // The forms are filled in once, by the business's own decimals and methods.
  const hasSettings = useSettingsLoaded()
  // Null means that the record is gone, while undefined means that it has not arrived yet. This
  // test must stay above the next one: `!custody` is true for null as well, and would show the
  // plain waiting page for good.
  if (custody === null) return <StatePage title={TITLE} empty={GONE} />
  if (!custody || !figures || !projects || !hasSettings) return <StatePage title={TITLE} />
  return <Custody {...{ custody, figures, projects, act }} />
}

type CustodyProps = {
  custody: StaffCustody
  figures: CustodyFigures
  projects: readonly Project[]
  act: string | undefined
}

/**
 * The source goes into the key beside the id, so an expense and a transfer that shared an id would
 * still be two different rows.
 */
const keyOf = ({ source, id }: CustodyLine) => `${source} ${id}`

const amountOf = ({ amount }: CustodyLine) => amount

/**
 * Holds which form is open, which row shows its voucher and which transfer was just recorded.
 * CustodySteps and the rows only report taps; the forms themselves are drawn at the end of this
 * page.
 */
function Custody({ custody, figures, projects, act }: CustodyProps) {
  const roster = useRoster(useShopState().activeShopUid)
  const mayWrite = useViewAs() === null
  // The step in the address counts only at the first render: "feed" opens the feed form at once,
  // while an unknown word, or a user who is viewing as someone else, begins with no form. After
  // that only `setDoing` opens or closes one.
  const [doing, setDoing] = useState(isCustodyAct(act) && mayWrite ? act : undefined)
  // A single id for the whole list, so opening the voucher of one row closes that of another, and
  // a second tap on the same row closes its own.
  const [voucherOf, setVoucherOf] = useState<RecordId>()
  const [printed, setPrinted] = useState<RecordId>()
  // Turns the order of the lines round for the list. `reverse` works in place, so it is given a
  // copy: without the spread it would flip the lines inside the shared figures, which the card and
  // the steps also receive.
  const moves = useMemo(() => [...figures.lines].reverse(), [figures])
  const names = byId(projects)
  const { id, holderName, title, closedAt } = custody
  const stop = () => setDoing(undefined)

  // While viewing as someone else the steps disappear, but the card and the statement stay, as
  // they change nothing. FreshVoucher takes the transfer's id as its key, so a second transfer
  // mounts a new one instead of reusing the state of the first.
  const head = (
    <View style={styles.head}>
      {printed && <FreshVoucher key={printed} transferId={printed} />}
      <CustodyCard self={false} custody={custody} figures={figures} />
      {mayWrite && <CustodySteps custody={custody} figures={figures} onStart={setDoing} />}
      <StatementBar custodyId={id} />
    </View>
  )

  return (
    <Screen>
      <PageHeader title={holderName} subtitle={title ?? 'عهدة موظف'} back />
      <PanelList
        rows={moves}
        keyOf={keyOf}
        amountOf={amountOf}
        head={head}
        panel={{ title: 'الحركات', icon: 'history' }}
        empty={
          <PanelEmpty
            title="لا حركات بعد"
            body={closedAt ? undefined : 'غذِّ العهدة من الخزينة أو المصرف ليبدأ صاحبها الصرف منها.'}
          />
        }
      >
        {(line) => (
          <OfficeMoveRow
            line={line}
            project={names.get(line.projectId ?? '')?.name}
            mayDelete={mayWrite && !closedAt}
            showsVoucher={voucherOf === line.id}
            onVoucher={() => setVoucherOf(voucherOf === line.id ? undefined : line.id)}
          />
        )}
      </PanelList>
      {(doing === 'feed' || doing === 'return') && (
        <CustodyMoveSheet
          kind={doing}
          custody={custody}
          balance={figures.balance}
          onDone={(transferId) => {
            // A sheet that ends with an id has recorded a transfer, and that id mounts
            // FreshVoucher in the head, which prints it. Without an id the sheet just closes.
            if (transferId) setPrinted(transferId)
            stop()
          }}
        />
      )}
      {doing === 'spend' && !closedAt && (
        <SpendSheet mayBeOnNone custody={custody} projects={projects.filter(isUnderWay)} onClose={stop} />
      )}
      {doing === 'edit' && <CustodyForm custody={custody} roster={roster} onClose={stop} />}
    </Screen>
  )
}

const styles = StyleSheet.create({ head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 } })
