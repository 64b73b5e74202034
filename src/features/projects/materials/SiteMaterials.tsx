/** What was taken from the store to a project's site, and what came back. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { deleteSiteIssue } from '@/books/projects/siteIssues'
import type { Project } from '@/core/projects/project'
import {
  type IssueDirection,
  isWholeIssue,
  type SiteMaterials as Materials,
} from '@/core/projects/site/siteMaterials'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { Folded } from '@/features/projects/Folded'
import { OrphanRow } from '@/features/projects/OrphanRow'
import { useFirstLoadActive } from '@/store/sync/progress'
import { useCapabilities } from '@/store/team/capabilities'
import { useSiteMaterials } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { IssueForm } from './IssueForm'
import { IssueRow } from './IssueRow'
import { OnSite } from './OnSite'
import { useMayIssue } from './useMayIssue'

/**
 * How many whole issues are handed to Folded as its first showing. Incomplete ones are listed
 * apart and do not count towards it.
 */
const ISSUES_AT_FIRST = 30

/**
 * One state, direction, steers the panel. While it is undefined, the buttons for sending and
 * returning may show; 'out' or 'back' opens the form for that way and hides both until onDone
 * clears it. The form is keyed by direction, so a change of way mounts a new form.
 */
export function SiteMaterials({ project }: { project: Project }) {
  const mayIssue = useMayIssue()
  const materials = useSiteMaterials(project.id)
  // Called before the early return below, since React needs the same hooks in the same order on
  // every render. That is why useHint accepts materials that are still undefined.
  const hint = useHint(materials)
  const [direction, setDirection] = useState<IssueDirection>()
  // All deletions on this panel share this one submit. While one runs, isBusy disables the
  // incomplete rows and the whole ones alike, and a failure is shown at the foot of the panel.
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحذف. حاول مجددًا.'))
  // Nothing is drawn while the materials are unknown. With no issues, the panel still shows for
  // someone who may issue, as the place to start from, and is hidden from everyone else.
  if (!materials || (materials.issues.length === 0 && !mayIssue)) return null

  const { issues, incomplete, held } = materials
  // An open form ends the empty state even with no issues, so the note gives way to the form. The
  // empty note has its own button, which is why the header's action is withheld while isEmpty
  // holds.
  const isEmpty = issues.length === 0 && !direction
  const send = () => setDirection('out')
  // Serves both lists. A whole issue with a purchaseId gets no remove action below, while an
  // incomplete one gets it from anyone who may issue.
  const remove = (id: RecordId) => submit(() => deleteSiteIssue(id))
  return (
    <Panel
      title="المواد من المخزن"
      icon="box"
      hint={hint}
      action={
        mayIssue && !direction && !isEmpty
          ? { label: 'صرف مواد', kind: 'add', accessibilityLabel: 'صرف مواد للموقع', onPress: send }
          : undefined
      }
    >
      {isEmpty && (
        <PanelEmpty
          title="لم يُصرف شيء بعد"
          body="ما تصرفه من المخزن للموقع يُحسب على المشروع بسعر التكلفة."
          action={mayIssue ? 'صرف مواد' : undefined}
          onAction={send}
        />
      )}
      {direction && (
        <IssueForm
          key={direction}
          project={project}
          direction={direction}
          held={held}
          onDone={() => setDirection(undefined)}
        />
      )}
      <Incomplete issues={incomplete} disabled={isBusy} onRemove={mayIssue ? remove : undefined} />
      {held.length > 0 && (
        <OnSite held={held} onReturn={mayIssue && !direction ? () => setDirection('back') : undefined} />
      )}
      <Folded
        rows={issues.filter(isWholeIssue).map((issue) => ({ key: issue.id, issue }))}
        atFirst={ISSUES_AT_FIRST}
      >
        {({ issue }) => (
          <IssueRow
            issue={issue}
            disabled={isBusy}
            onRemove={mayIssue && !issue.purchaseId ? () => remove(issue.id) : undefined}
          />
        )}
      </Folded>
      {error && (
        <View style={styles.refusal}>
          <RefusalNote text={error} />
        </View>
      )}
    </Panel>
  )
}

function useHint(materials: Materials | undefined): string {
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  // Amounts are at cost, so without seeCost the hint falls back to a plain description. The same
  // text serves while materials are undefined or there are no issues.
  if (!materials?.issues.length || !seeCost) return 'ما يخرج من المخزن للموقع، وما يرجع منه'
  const { issued, returned } = materials
  // The returned part is named only when something came back: 500 issued and 120 returned gives
  // both amounts, 500 and 0 only the first.
  return returned > 0 ? `صُرف ${money(issued)} ورجع ${money(returned)}` : `صُرف ${money(issued)}`
}

type IncompleteProps = {
  issues: Materials['incomplete']
  disabled: boolean
  /**
   * Undefined when the user may not issue. The rows still show then, without a way to delete them.
   */
  onRemove: ((id: RecordId) => void) | undefined
}

/** Issues that count for nothing. While the books still arrive on this device, what they lack may only not be here yet. */
function Incomplete({ issues, disabled, onRemove }: IncompleteProps) {
  const { c } = useTheme()
  const isArriving = useFirstLoadActive()
  // Returning null also withholds the delete action of these rows, so an issue is not deleted from
  // here merely because its other records are late.
  if (isArriving || issues.length === 0) return null
  return (
    <View style={[styles.incomplete, { backgroundColor: c.warnSoft }]}>
      {issues.map(({ id, orphan, date }) => {
        // An orphan is an issue whose incoming goods were deleted while it stayed behind. The
        // others lack their stock movements.
        const reason = orphan
          ? 'حُذف الوارد الذي ذهب للموقع، وبقي صرفه'
          : 'سجل غير مكتمل: صرف لم تصل حركاته للمخزن'
        // The guard passes an undefined onRemove on as undefined. Wrapping it without the check
        // would give the row a handler that fails when pressed.
        return (
          <OrphanRow
            key={id}
            label={`${reason} (${formatDayShort(date)})`}
            action="احذفه"
            disabled={disabled}
            onRemove={onRemove && (() => onRemove(id))}
          />
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  incomplete: { gap: 8, marginHorizontal: 14, marginBottom: 14, padding: 12, borderRadius: 10 },
  refusal: { padding: 14 },
})
