/** What a statement has to do with the rest of the books: its invoice and its project. */
import { router } from 'expo-router'

import type { FundStatement } from '@/core/projects/fund/fundStatement'
import { ProjectFileLink } from '@/features/projects/ProjectFileLink'
import { useRecord } from '@/store/state/snapshot'
import { Button } from '@/ui/controls/Button'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type StatementProps = { statement: FundStatement }

/** Said of a statement whose invoice is gone. */
export function Incomplete({ statement: { invoiceId } }: StatementProps) {
  const { c } = useTheme()
  const invoice = useRecord('invoices', invoiceId)
  // Only null tells that the invoice is gone. A statement without an invoice id has none to miss,
  // and undefined stays silent, so the warning is not raised before the answer is known.
  if (!invoiceId || invoice !== null) return null
  return (
    <Text bold size={13} tone={c.warn}>
      سجل غير مكتمل: فاتورة هذا الكشف حُذفت أو لم تُحفظ، فلا يُحسب في شيء حتى تُستعاد من سلة المحذوفات.
    </Text>
  )
}

export function StatementLinks({ statement: { invoiceId, projectId, projectName } }: StatementProps) {
  // The button needs the record itself for its number and id, so null and undefined both leave it
  // out. A statement whose invoice is gone then keeps just the project link here, beside the
  // warning from Incomplete.
  const invoice = useRecord('invoices', invoiceId)
  return (
    <>
      {invoice && (
        <Button
          variant="secondary"
          onPress={() => router.push({ pathname: '/invoice/[id]', params: { id: invoice.id } })}
        >
          {`فاتورة الكشف #${invoice.number}`}
        </Button>
      )}
      <ProjectFileLink id={projectId} name={projectName} />
    </>
  )
}
