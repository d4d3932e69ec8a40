import type { ShowNotification } from "../../../ui/feedback/notification";
import type { FinanceSale } from "../../records/financeRecord";

/** The props of a sale in the history, whether it is drawn as a card or as a table row. */
export interface SaleEntryProps {
  sale: FinanceSale;
  restaurantMode: boolean;
  isExpanded: boolean;
  onToggle: (id: string) => void;
  onOpenSale: (sale: FinanceSale) => void;
  /** Confirms that a number was copied. */
  showNotification: ShowNotification;
}
