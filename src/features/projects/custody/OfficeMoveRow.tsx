/*
 * Draws one custody line in one of two ways, chosen by its source. An expense becomes a row that
 * opens the expenses page with its id under `edit`, and the delete and voucher props go unused. A
 * line of another source is taken as a transfer: its id serves both the deletion and the voucher.
 * Whether the voucher bar is open is decided by the parent, which hears of a tap through
 * `onVoucher`.
 */
import { StyleSheet, View } from 'react-native'

import { deleteTransfer } from '@/books/money/transfers'
import { CUSTODY_LINE_LABEL, type CustodyLine } from '@/core/projects/site/custody'
import { MoveRow } from '@/features/projects/site/MoveRow'
import { useMoneyText } from '@/store/views/moneyText'
import { TextLink } from '@/ui/forms/TextLink'
import { RecordRow } from '@/ui/rows/RecordRow'
import { confirmDelete, deleteAction } from '@/ui/rows/rowActions'
import { VoucherBar } from './Vouchers'

type OfficeMoveRowProps = {
  line: CustodyLine
  /**
   * Shown only on an expense line; the transfer branch does not pass it on.
   */
  project?: string
  mayDelete: boolean
  showsVoucher: boolean
  onVoucher: () => void
}

/**
 * A move as the office sees it: a spend leads to its expense, and money that the business itself moved has a voucher
 * and can be deleted.
 */
export function OfficeMoveRow({ line, project, mayDelete, showsVoucher, onVoucher }: OfficeMoveRowProps) {
  const written = useMoneyText()
  const { id, kind, source, amount } = line
  const title = CUSTODY_LINE_LABEL[kind]
  if (source === 'expense') {
    return (
      <RecordRow
        id={id}
        record={{ title, href: { pathname: '/expenses', params: { edit: id } } }}
        accessibilityLabel={`${title} ${written(amount)}`}
      >
        <MoveRow self={false} divided line={line} project={project} />
      </RecordRow>
    )
  }

  const remove = () =>
    confirmDelete(
      `حذف «${title}»؟`,
      `يُحذف ${written(amount)} من حركات العهدة ومن الحساب الذي خرج منه أو رجع إليه.`,
      () => deleteTransfer(id),
    )
  // The same list feeds the menu and the trailing actions, so without the right to delete both are
  // empty together.
  const deletion = mayDelete ? [deleteAction(remove)] : []
  return (
    <>
      <RecordRow id={id} record={{ title, menu: deletion, trailing: deletion }}>
        <MoveRow
          self={false}
          divided
          line={line}
          link={<TextLink label="سند" icon="printer-minimalistic" onPress={onVoucher} />}
        />
      </RecordRow>
      {showsVoucher && (
        <View style={styles.voucher}>
          <VoucherBar transferId={id} />
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({ voucher: { paddingHorizontal: 14, paddingBottom: 12 } })
