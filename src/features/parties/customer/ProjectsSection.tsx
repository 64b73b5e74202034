/*
 * Lists a customer's open projects, each with its balance, its count of documents and its fund if
 * it has one. The balance is reckoned here from those of his documents that belong to the project,
 * and read once for the amount, the words and the colour. Where he has no open project, a button
 * to start one takes the place of the panel.
 */
import { router } from 'expo-router'

import { balanceReading } from '@/core/money/balanceReadings'
import type { SpentSince } from '@/core/parties/freedMoney'
import { reckon } from '@/core/parties/reckoning'
import { ofProject } from '@/core/projects/project'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { counted, NOUNS } from '@/core/values/counted'
import { fundReading, fundWords } from '@/features/projects/fund/fundReading'
import { useProjectActions } from '@/features/projects/useProjectActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useCustomerFunds } from '@/store/views/funds'
import { useProjects } from '@/store/views/projects'
import { useSetting, useWords } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ProjectsSectionProps = {
  customerId: RecordId
  /** All his documents. */
  rows: readonly DueInvoice[]
  /** What had become free on them, and was spent since. */
  spent: readonly SpentSince[]
}

/** His open projects, or the way to his first one. */
export function ProjectsSection({ customerId, rows, spent }: ProjectsSectionProps) {
  const { c } = useTheme()
  const words = useWords()
  const { sell } = useCapabilities()
  // Starting a project needs the right to sell, and is withheld while viewing as someone else.
  const mayAdd = useViewAs() === null && sell
  const recordOf = useProjectActions()
  // Closed projects are left out before the count, so a customer whose projects are all closed is
  // offered a new one. The `?.` keeps a missing list apart from an empty one.
  const projects = useProjects(customerId)?.filter(({ closedAt }) => !closedAt)
  const funds = useCustomerFunds(customerId)
  const decimals = useSetting('decimals')
  const add = () => router.push({ pathname: '/project/new/[id]', params: { id: customerId } })
  // Without this the button for a first project could show for a customer whose projects are
  // merely not loaded.
  if (!projects) return null
  if (projects.length === 0) {
    return mayAdd ? (
      <Button
        variant="ghost"
        icon={<FlatIcon name="folder" size={18} color={c.inkSoft} />}
        onPress={add}
      >{`افتح ${words.projectAcc} لهذا ال${words.customer}`}</Button>
    ) : null
  }
  const another = `${words.project} آخر`
  return (
    <Panel
      title={words.projects}
      icon="folder"
      count={projects.length}
      action={
        mayAdd ? { label: words.project, kind: 'add', accessibilityLabel: another, onPress: add } : undefined
      }
    >
      {projects.map((project) => {
        const documents = ofProject(rows, project.id)
        // Only the project's own documents are counted, with an empty list for the second
        // argument. `spent` is the customer's whole list and is not narrowed to the project here.
        const { balance: owed } = reckon(documents, NO_ROWS, spent)
        const { amount, settled, word } = balanceReading(owed)
        const subtitle = counted(documents.length, NOUNS.document)
        const fund = funds.get(project.id)
        // A fund speaks before the balance does. Without one, the balance gives its word only
        // while it is unsettled, and `false` or an empty word is dropped when the subtitle is
        // joined: a return reads as credit and one document, a sale as one document alone.
        const before = fund ? fundWords(fund, decimals) : !settled && word
        // The colour follows the same choice: the fund's own tone, or 'paid' when a word for the
        // balance is shown. With neither, the row keeps its default colour.
        const tone = fund ? fundReading(fund.left, { low: fund.low }).tone : before && 'paid'
        // A settled project shows a word and not a zero. Otherwise the sign of `owed` picks the
        // colour, a debt when above 0. The row's actions get the same balance, and count a project
        // as closable only once it has a document.
        return (
          <PanelRow
            key={project.id}
            recordId={project.id}
            record={recordOf(project, { owed, closable: documents.length > 0, subtitle })}
            title={project.name}
            subtitle={[before, subtitle].filter(Boolean).join(' · ')}
            subtitleColor={tone ? c[tone] : undefined}
            trailing={
              settled ? <Muted>مسدَّد</Muted> : <Amount value={amount} tone={owed > 0 ? c.debt : c.paid} />
            }
          />
        )
      })}
    </Panel>
  )
}
