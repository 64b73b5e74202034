export { WhatsAppSettings as default } from '@/features/messaging/whatsapp/WhatsAppSettings'
