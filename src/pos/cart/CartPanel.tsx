import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { ServiceHead } from "../tableService/ServiceHead";
import { CartFooter } from "./CartFooter";
import { CartList } from "./CartList";
import { CustomerField } from "./saleCustomers/CustomerField";
import { QuickCustomerForm } from "./saleCustomers/QuickCustomerForm";

/** One sale: to whom, what, and for how much. Fills the height it is given; only the list scrolls. */
export function CartPanel({ className = "" }: { className?: string }) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const isCreatingCustomer = usePosSale(({ quickCustomerOpen }) => quickCustomerOpen);
  return (
    <section
      aria-label={restaurantMode ? "Pedido" : "Venta"}
      data-quorvi-pos-cart-panel="true"
      className={`flex min-h-0 flex-col bg-surface ${className}`}
    >
      {restaurantMode ? (
        <ServiceHead />
      ) : (
        <header data-quorvi-pos-cart-header="true" className="border-line border-b p-3">
          {isCreatingCustomer ? <QuickCustomerForm /> : <CustomerField />}
        </header>
      )}
      <CartList />
      <CartFooter />
    </section>
  );
}
