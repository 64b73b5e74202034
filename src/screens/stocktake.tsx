export { Stocktake as default } from '@/features/stock/stocktake/Stocktake'
