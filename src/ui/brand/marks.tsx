/** The marks of the outside services that the app names. */
import { BRAND_MARKS } from '@/ui/assets/brandMarks'
import { Drawing } from '@/ui/icons/Drawing'

export const WHATSAPP_GREEN = '#25D366'

/** For what is drawn on that green. */
export const WHATSAPP_INK = '#04231a'

export function GoogleMark({ size = 20 }: { size?: number }) {
  return <Drawing svg={BRAND_MARKS.google} size={size} />
}

export function AppleMark({ size = 20, color = '#ffffff' }: { size?: number; color?: string }) {
  return <Drawing svg={BRAND_MARKS.apple} size={size} color={color} />
}

export function WhatsAppMark({ size = 20, color }: { size?: number; color: string }) {
  return <Drawing svg={BRAND_MARKS.whatsapp} size={size} color={color} />
}
