export { Custodies as default } from '@/features/projects/custody/Custodies'
