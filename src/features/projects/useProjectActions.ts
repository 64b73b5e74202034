/** What a project's row offers, in whichever list it stands. */
import { type Href, router } from 'expo-router'

import { deleteProject } from '@/books/projects/projects'
import { balanceReading } from '@/core/money/balanceReadings'
import type { Project } from '@/core/projects/project'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useHasModule, useWords } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

/**
 * Every part is optional, and leaving one out has a meaning: no owed hides the amount, and no
 * closable hides the final invoice.
 */
type Standing = {
  /** What the customer still owes on it. */
  readonly owed?: MoneyAmount
  /** A final invoice would have something to close. */
  readonly closable?: boolean
  /** In place of the customer and the site. */
  readonly subtitle?: string
  /** Called when the project is gone. */
  readonly onDeleted?: () => void
}

/**
 * Reads the rights, modules and words once and returns a plain function, so a list can call it for
 * each of its rows without calling hooks in a loop.
 */
export function useProjectActions(): (project: Project, standing?: Standing) => RowRecord {
  const { sell, closeAccounts, manageExpenses } = useCapabilities()
  // While the app is viewed as someone else, the actions that write are left out; the statement,
  // which only reads, remains.
  const mayWrite = useViewAs() === null
  const hasProjects = useHasModule('projects')
  const words = useWords()

  // The message promises only what applies: expenses and planned tranches are mentioned where the
  // projects module is on, and otherwise just the invoices. Nothing is deleted before the
  // confirmation.
  const askToDelete = ({ id, name }: Project, onDeleted?: () => void) => {
    const unlinked = hasProjects ? 'كل الفواتير والمصاريف' : 'كل الفواتير'
    const planned = hasProjects ? ` وتُحذف دفعات ${words.projectThe} المخططة.` : ''
    confirmDelete(
      `حذف «${name}»؟`,
      `تبقى ${unlinked} كما هي، ويُفكّ ربطها ب${words.projectThe} فقط، ولا يتغيّر رصيد ال${words.customer} بشيء.${planned}`,
      () => deleteProject(id),
      onDeleted,
    )
  }

  return (project, { owed, closable, subtitle, onDeleted } = {}) => {
    const { id, name, customerId, customerName, site, openedAt, closedAt } = project
    // Completes an action that only opens a page, so that the actions below state their label and
    // their target.
    const leadsTo = (action: Omit<RowAction, 'onPress'>, href: Href): RowAction => ({
      ...action,
      onPress: () => router.push(href),
    })

    // Each action is a list of one or none, so that the menu and the swipe sides can be put
    // together by spreading, without gaps for what is not allowed. A closed project takes no new
    // invoice.
    const invoice =
      !closedAt && sell && mayWrite
        ? [
            leadsTo(
              { key: 'new', label: `فاتورة ${words.projectFor}`, short: 'فاتورة', icon: 'document-add' },
              { pathname: '/new', params: { customerId, customerName, projectId: id } },
            ),
          ]
        : []
    // Asks for no capability and is offered for closed projects as well.
    const statement = hasProjects
      ? [
          leadsTo(
            {
              key: 'statement',
              label: `كشف ${words.projectThe}`,
              short: 'كشف',
              icon: 'document-text',
              tone: 'neutral',
            },
            { pathname: '/statement/[id]', params: { id: customerId, project: id } },
          ),
        ]
      : []
    // Depends on the right to close accounts and not on the right to sell, and on the caller
    // having said that there is something to close.
    const closing =
      !closedAt && closable && closeAccounts && mayWrite
        ? [
            leadsTo(
              {
                key: 'closing',
                label: `أصدر فاتورة نهائية ${words.projectFor}`,
                short: 'نهائية',
                icon: 'bill-check',
              },
              { pathname: '/closing/new/[id]', params: { id: customerId, project: id } },
            ),
          ]
        : []
    const edit =
      sell && mayWrite
        ? [
            editAction(() =>
              router.push({ pathname: '/project/new/[id]', params: { id: customerId, edit: id } }),
            ),
          ]
        : []
    // Where projects carry expenses, deleting one unlinks them too, so the right to manage
    // expenses is needed as well. Someone who may only sell can delete a project while the module
    // is off, but not while it is on.
    const mayDelete = sell && mayWrite && (manageExpenses || !hasProjects)
    const deletion = mayDelete ? [deleteAction(() => askToDelete(project, onDeleted))] : []

    // An owed of 0 still shows a standing; only undefined leaves it out. In the subtitle a missing
    // customer or site is dropped along with its separator, and the opening time is cut to its
    // first ten characters, the day. The leading and trailing actions are the same objects as in
    // the menu, so both behave alike.
    return {
      title: name,
      href: { pathname: '/project/[id]', params: { id } },
      ...preview({
        icon: 'folder',
        kicker: words.project,
        title: name,
        subtitle: subtitle ?? [customerName, site].filter(Boolean).join(' · '),
        amount: owed === undefined ? undefined : standingOf(owed),
        date: openedAt.slice(0, 10),
        status: closedAt ? { text: 'مُقفَل', tone: 'muted' } : { text: 'مفتوح', tone: 'paid' },
      }),
      menu: [...invoice, ...statement, ...closing, ...edit, ...deletion],
      leading: [...invoice, ...statement],
      trailing: deletion,
    }
  }
}

/**
 * The sign tells who owes: above zero the customer does, below zero he has credit.
 */
function standingOf(owed: MoneyAmount): PreviewSpec['amount'] {
  const { amount, settled } = balanceReading(owed)
  // Must come before the sign is read, because a settled account is shown as 0 whatever is left in
  // owed.
  if (settled) return { word: 'الحساب مسدَّد', value: 0, tone: 'paid' }
  return owed > 0
    ? { word: 'عليه الآن', value: amount, tone: 'debt' }
    : { word: 'رصيد له', value: amount, tone: 'paid' }
}
