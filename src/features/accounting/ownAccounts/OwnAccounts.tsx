/** The accounts that the owner adds to the chart, for the entries that he makes by hand. */
import { useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { deleteCustomAccount } from '@/books/accounting/addedAccounts'
import { type ChartAccount, OWN_PREFIX } from '@/core/money/chart'
import { NO_ROWS } from '@/core/records/lists'
import { newId } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import { ACCOUNT_KINDS } from '@/features/accounting/accountKinds'
import { accountIcon } from '@/features/accounting/ledger/accountIcon'
import { useSetting, useSettingsLoaded } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { type ListHandle, RecordList } from '@/ui/rows/RecordList'
import { confirmDelete } from '@/ui/rows/rowActions'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AccountForm } from './AccountForm'

const TITLE = 'دليل الحسابات'

/**
 * The content is a component of its own, so its hooks run only where Gated renders its children.
 */
export function OwnAccounts() {
  return (
    <Gated can="seeReports" title={TITLE}>
      <Accounts />
    </Gated>
  )
}

/**
 * The id is settled when the form opens, not when it is saved. Each call makes a new one, which
 * also serves as the form's key, so every new account starts with its own form.
 */
const blankAccount = (): ChartAccount => ({ id: OWN_PREFIX + newId(), code: '', name: '', kind: 'expense' })

/**
 * Lists the added accounts and holds at most one open form, in the head of the list. While edited
 * is set, the add button, the empty state and the editing of rows are all withdrawn, so that
 * nothing replaces a form in use. Deleting goes its own way through askToDelete and needs no state
 * here.
 */
function Accounts() {
  const { c } = useTheme()
  const isLoaded = useSettingsLoaded()
  // A setting that was never written counts as an empty list. Whether the settings are loaded is
  // asked separately, and until then the list gets undefined for its rows, so that "not known yet"
  // is not taken for "none".
  const accounts = useSetting('customAccounts') ?? NO_ROWS
  // The account in the form, or undefined when no form is open. A blank one and a stored one are
  // handled alike.
  const [edited, setEdited] = useState<ChartAccount>()
  const list = useRef<ListHandle>(null)

  // The form is drawn above the first row, so opening it from a row far down would leave it out of
  // sight without the scroll.
  const open = (account: ChartAccount) => {
    setEdited(account)
    list.current?.scrollToTop()
  }
  // Serves both a finished save and a cancelled form. Neither has to hand anything back, since the
  // rows are read from the setting.
  const close = () => setEdited(undefined)
  const add = () => open(blankAccount())

  return (
    <Screen>
      <PageHeader
        title={TITLE}
        subtitle="حسابات أضفتها لقيود التسوية"
        back
        action={
          !edited && (
            <IconButton label="حساب جديد" onPress={add}>
              <LineIcon name="plus" size={20} color={c.inkSoft} />
            </IconButton>
          )
        }
      />
      <RecordList
        ref={list}
        hasFields
        rows={isLoaded ? accounts : undefined}
        keyOf={({ id }) => id}
        head={
          edited ? (
            <View style={styles.head}>
              <AccountForm key={edited.id} account={edited} onClose={close} />
            </View>
          ) : null
        }
        empty={
          edited ? null : (
            <EmptyState
              icon="notebook"
              title="لا حسابات من عندك بعد"
              body="حسابات المحل موجودة أصلًا. أضف ما ينقصها، مثل حساب لكل شريك."
              action="حساب جديد"
              onAction={add}
            />
          )
        }
      >
        {(account) => (
          <AccountRow
            account={account}
            // A second form would take the place of one that is being filled in.
            onEdit={edited ? undefined : () => open(account)}
            onDelete={() => askToDelete(account)}
          />
        )}
      </RecordList>
    </Screen>
  )
}

/**
 * Needs nothing from the component, so it stands outside. The deletion runs only after the
 * question is confirmed.
 */
function askToDelete({ id, name }: ChartAccount): void {
  confirmDelete(`حذف الحساب «${name}»؟`, 'يختفي من دليل الحسابات.', async () => {
    // The answer tells whether the account was really removed. If it was not, the reason goes to
    // refuseIf, which tells the owner to delete the adjusting entries first or keep the account. A
    // null means there is nothing to refuse.
    const isDeleted = await deleteCustomAccount(id)
    refuseIf(isDeleted ? null : 'عليه قيود تسوية. احذفها أولًا، أو اترك الحساب.')
  })
}

/**
 * onEdit must be passed even when it is undefined, which is how the list says that another form is
 * open.
 */
type AccountRowProps = { account: ChartAccount; onEdit: (() => void) | undefined; onDelete: () => void }

/**
 * The editing area and the delete button are siblings, not nested, so a press on the bin does not
 * also open the form. Without onEdit the area is disabled, while the bin still works.
 */
function AccountRow({ account: { id, code, name, kind }, onEdit, onDelete }: AccountRowProps) {
  const { c } = useTheme()
  // Translates the stored kind into the title that the form's picker shows for it, as both read
  // ACCOUNT_KINDS.
  const group = ACCOUNT_KINDS.find((each) => each.kind === kind)?.title
  return (
    <Card style={styles.row}>
      <Pressable
        role="button"
        aria-label={`تعديل الحساب ${name}`}
        disabled={!onEdit}
        onPress={onEdit}
        style={({ pressed }) => [styles.account, pressed && styles.pressed]}
      >
        <IconTile name={accountIcon(id, kind)} />
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {name}
          </Text>
          <Muted size={12}>{`${code} · ${group}`}</Muted>
        </View>
      </Pressable>
      <IconButton label={`حذف الحساب ${name}`} onPress={onDelete}>
        <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
      </IconButton>
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingBottom: 16 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 12, marginBottom: 10 },
  account: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
