export { Setup as default } from '@/features/onboarding/setup/Setup'
