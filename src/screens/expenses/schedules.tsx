export { ExpenseSchedules as default } from '@/features/expenses/schedules/ExpenseSchedules'
