import BuyerFormDialog from "../../catalog/storefront/cart/BuyerFormDialog";
import type { CustomerDataFormProps } from "./storefrontProps";

/** Who orders, in the store's style: `use(StoreLook)`. */
export default function PremiumCustomerDataForm(props: CustomerDataFormProps) {
  return <BuyerFormDialog {...props} />;
}
