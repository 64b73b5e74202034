export { DemoDoor as default } from '@/features/demo/DemoDoor'
