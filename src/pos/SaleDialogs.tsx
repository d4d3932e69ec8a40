import { type ComponentType, Suspense } from "react";
import { lazyWindow } from "../ui/modal/lazyWindow";
import { DiscountApprovalDialog } from "./cart/discounts/DiscountApprovalDialog";
import { SaleValueDialog } from "./cart/discounts/SaleValueDialog";
import { ManualItemDialog } from "./cart/manual/ManualItemDialog";
import { OrderNoteDialog } from "./cart/notes/OrderNoteDialog";
import { SaleDateDialog } from "./cart/notes/SaleDateDialog";
import { EditCustomerDialog } from "./cart/saleCustomers/EditCustomerDialog";
import { CreditDialog } from "./credit/CreditDialog";
import { DownPaymentDialog } from "./credit/DownPaymentDialog";
import { PendingApprovalsDialog } from "./history/PendingApprovalsDialog";
import { TodayTransactionsDialog } from "./history/TodayTransactionsDialog";
import { CatalogInboxDialog } from "./inbox/CatalogInboxDialog";
import { CardSurchargeDialog } from "./payment/CardSurchargeDialog";
import { GuestPaymentDialog } from "./payment/GuestPaymentDialog";
import { MixedPaymentDialog } from "./payment/MixedPaymentDialog";
import { TransferAccountDialog } from "./payment/TransferAccountDialog";
import { CloseTurnDialog } from "./register/CloseTurnDialog";
import type { PosDialog } from "./sale/posSaleState";
import { ReceivedCartsDialog } from "./savedCarts/ReceivedCartsDialog";
import { SaveCartDialog } from "./savedCarts/SaveCartDialog";
import { SavedCartsDialog } from "./savedCarts/SavedCartsDialog";
import { CameraScanner } from "./scanning/CameraScanner";
import { usePosSale, usePosStores } from "./state/PosSaleProvider";
import { useRequestedDialog } from "./state/useRequestedDialog";
import { TableServiceWindow } from "./tableService/openTableService";

const dialogs: Record<PosDialog, ComponentType<{ onClose: () => void }>> = {
  "mixed-payment": MixedPaymentDialog,
  "guest-payment": GuestPaymentDialog,
  "transfer-account": TransferAccountDialog,
  "card-surcharge": CardSurchargeDialog,
  credit: CreditDialog,
  "down-payment": DownPaymentDialog,
  "manual-item": ManualItemDialog,
  "order-note": OrderNoteDialog,
  "save-cart": SaveCartDialog,
  "saved-carts": SavedCartsDialog,
  "received-carts": ReceivedCartsDialog,
  "catalog-orders": CatalogInboxDialog,
  "sale-date": SaleDateDialog,
  "close-turn": CloseTurnDialog,
  "sale-value": SaleValueDialog,
  "discount-approval": DiscountApprovalDialog,
  "client-edit": EditCustomerDialog,
  "today-transactions": TodayTransactionsDialog,
  "pending-approvals": PendingApprovalsDialog,
  scanner: CameraScanner,
  // Both names open one window: somebody who changes between them keeps what they chose in it.
  "table-order": TableServiceWindow,
  "table-service": TableServiceWindow,
  // Seldom opened, and large: they know all about carriers.
  quotation: lazyWindow(() => import("./quotation/QuotationDialog")),
  "shipping-quote": lazyWindow(() => import("./shipping/CartQuoteDialog")),
  campaigns: lazyWindow(() => import("./promotions/PromotionCampaignsEditor")),
};

/** Whichever is open: the sale has one at a time. */
export function SaleDialogs() {
  const { sale } = usePosStores();
  useRequestedDialog();
  const dialog = usePosSale((state) => state.dialog);
  const Dialog = dialog && dialogs[dialog];
  return <Suspense fallback={null}>{Dialog && <Dialog onClose={() => sale.setState({ dialog: null })} />}</Suspense>;
}
