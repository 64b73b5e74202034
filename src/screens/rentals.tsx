export { Rentals as default } from '@/features/rentals/home/Rentals'
