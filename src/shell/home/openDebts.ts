import { router } from 'expo-router'

/** The customers, with the largest debt on top. */
export const openDebts = () => router.navigate('/customers')
