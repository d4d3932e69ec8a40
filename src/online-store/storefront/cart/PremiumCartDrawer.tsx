import { CartDialog } from "../../../catalog/storefront/cart/CartDialog";
import type { CartDrawerProps } from "../storefrontProps";

/** The buyer's cart, in the store's style: `use(StoreLook)`. */
export default function PremiumCartDrawer(props: CartDrawerProps) {
  return <CartDialog {...props} />;
}
