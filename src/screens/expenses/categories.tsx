export { ExpenseCategories as default } from '@/features/expenses/categories/ExpenseCategories'
