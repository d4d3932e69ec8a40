/*
 * Puts the invoice scanner into a large window and hands it what it needs from the shell: the
 * client, the account settings, the store's records and the actions to call with its results. The
 * dialog adds two things of its own, the marks of invoices that were already registered and a way
 * to create a supplier without leaving the scanner.
 */
import { useMemo } from "react";
import { isVoid } from "../../../core/rules/orderState";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import InvoiceScannerPanel from "../../invoiceScanner/InvoiceScannerPanel";
import { createSupplier } from "../createSupplier";
import type { SuppliersPanel } from "../suppliersPanel";

export default function InvoiceScannerDialog({ panel }: { panel: SuppliersPanel }) {
  // These suppliers come without the deleted ones, so createSupplier compares a new name only with
  // those still in use and returns the id of a match.
  const { shell, texts, suppliers, show } = panel;
  const { settings, actions } = shell;
  const { purchases } = shell.data;
  // Voided purchases are left out, so an invoice whose purchase was cancelled doesn't count as
  // registered. Each remaining purchase adds two entries to one flat list, its fingerprint and its
  // reference: "f1" and "A-10" both go in, and a field that is undefined goes in as an empty text.
  const existingFingerprints = useMemo(
    () =>
      purchases
        .filter((purchase) => !isVoid(purchase))
        .flatMap(({ invoiceFingerprint = "", invoiceReference = "" }) => [invoiceFingerprint, invoiceReference]),
    [purchases],
  );
  // The window is open for as long as this component is mounted, so closing it means setting
  // scanner to false in the page's state.
  return (
    <QuorviModal
      isOpen
      mobileFull
      allowTouchScroll
      // A press beside the window would discard an invoice that somebody has reviewed.
      closeOnBackdrop={false}
      title={texts.invoiceScannerTitle}
      maxWidth="sm:max-w-7xl"
      backLayerId="suppliers:invoice-scanner"
      backLayerLabel={texts.invoiceScannerBackLabel}
      backLayerPriority={960}
      onClose={() => show({ scanner: false })}
    >
      <InvoiceScannerPanel
        backendClient={shell.invoiceScannerClient}
        activeStoreId={settings.activeStoreId}
        accountOwnerUid={settings.accountOwnerUid}
        profileInviteSessionId={settings.profileInviteSessionId}
        actorProfile={settings.actorProfile}
        inventory={shell.data.inventory}
        suppliers={suppliers}
        createSupplier={(name) => createSupplier(panel, name)}
        purchases={purchases}
        wallets={shell.data.wallets}
        drawers={shell.data.drawers}
        existingFingerprints={existingFingerprints}
        isOnline={settings.isOnline}
        restaurantMode={settings.restaurantMode}
        onProductNeededInCloud={actions.onProductNeededInCloud}
        onPreparePosDraft={actions.onPrepareInvoiceScannerPosDraft}
        onApplied={actions.onInvoiceScannerApplied}
        onPriceProducts={actions.onPriceProducts}
      />
    </QuorviModal>
  );
}
