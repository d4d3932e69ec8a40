import { isGeneralCustomer } from "../../../customers/customerList";
import { usePosSale } from "../../state/PosSaleProvider";

/** Whether the sale is made to somebody in particular, who can be corrected. */
export const useIsCustomerNamed = () =>
  usePosSale(({ selectedCustomer }) => selectedCustomer !== null && !isGeneralCustomer(selectedCustomer));
