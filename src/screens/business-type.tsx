export { BusinessTypeStep as default } from '@/features/onboarding/businessType/BusinessTypeStep'
