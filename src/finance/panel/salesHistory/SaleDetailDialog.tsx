/*
 * Shows one sale's detail in a modal and connects it to the finance panel. Closing it clears
 * saleDetail through the panel's show, and pressing the buyer's name hands a description of the
 * customer to the shell, together with what is needed to come back.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { firstText } from "../../../core/rules/text";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { FinanceSale } from "../../records/financeRecord";
import type { FinancePanel } from "../financePanel";
import { FinanceSaleDetail } from "./FinanceSaleDetail";
import { getSaleTexts } from "./saleTexts";

/** Lies above every other window of the page, since histories of all kinds open it. */
export function SaleDetailDialog({ panel, sale }: { panel: FinancePanel; sale: FinanceSale }) {
  const { shell, show } = panel;
  const { settings, actions } = shell;
  const title = getSaleTexts(settings.restaurantMode).detail;
  // The back priority of 940 is above the 930 of the sales history and the 935 of its filters,
  // both of which may be open underneath.
  return (
    <QuorviModal
      isOpen
      onClose={() => show({ saleDetail: null })}
      title={title}
      mobileFull
      zIndex="z-310"
      backLayerId="finance:sale-detail"
      backLayerPriority={940}
    >
      <FinanceSaleDetail
        sale={sale}
        restaurantMode={settings.restaurantMode}
        showNotification={actions.showNotification}
        onOpenCustomer={() => actions.onOpenCustomer(describeSaleCustomer(sale))}
      />
    </QuorviModal>
  );
}

/** Describes the buyer, and leads to their page and back again. */
function describeSaleCustomer(sale: FinanceSale) {
  // The snapshot fills gaps one field at a time: a sale with a name but no phone keeps its own
  // name and takes the phone from the snapshot. The return context carries the sale itself and not
  // just its id.
  const snapshot = toFields(sale.customerSnapshot);
  return {
    customerId: sale.customerId,
    customerName: firstText(sale.customerName, snapshot.name),
    customerDocument: firstText(sale.customerDocument, snapshot.document),
    customerPhone: firstText(sale.customerPhone, snapshot.phone),
    customerEmail: firstText(sale.customerEmail, snapshot.email),
    customerSnapshot: sale.customerSnapshot || null,
    returnContext: { tab: "finances", saleDetail: sale },
  };
}
