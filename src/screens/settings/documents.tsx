export { DocumentDesign as default } from '@/features/settings/documents/DocumentDesign'
