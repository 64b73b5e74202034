/*
 * Statements may be sent only where WhatsApp can send and the member manages payments or sees
 * reports.
 */
import { useCapabilities } from '@/store/team/capabilities'
import { useWhatsAppAuto } from '@/store/webService/whatsapp'

export function useMaySendStatements(): boolean {
  const { canSend } = useWhatsAppAuto()
  const { managePayments, seeReports } = useCapabilities()
  return canSend && (managePayments || seeReports)
}
