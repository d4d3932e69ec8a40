import type { ShowNotification } from "../../../ui/feedback/notification";
import type { FinanceSale } from "../../records/financeRecord";

/** One sale in the history, as a card or as a row of the table. */
export interface SaleEntryProps {
  sale: FinanceSale;
  restaurantMode: boolean;
  isExpanded: boolean;
  onToggle: (id: string) => void;
  onOpenSale: (sale: FinanceSale) => void;
  /** Tells that a number was copied. */
  showNotification: ShowNotification;
}
