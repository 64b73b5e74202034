export { PaperPads as default } from '@/features/settings/pads/PaperPads'
