export { Walkthroughs as default } from '@/features/onboarding/walkthroughs/Walkthroughs'
