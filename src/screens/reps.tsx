export { Reps as default } from '@/features/wholesale/reps/Reps'
