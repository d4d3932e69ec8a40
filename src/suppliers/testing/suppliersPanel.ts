/*
 * Builds a suppliers panel with its shell and mocked actions for tests of the supplier screens.
 * The changes go into the shell first, and the panel then takes its suppliers, open debts and
 * texts from that shell, so the two agree from the start. The actions are returned as well,
 * because there they keep their mock types for checking calls.
 */
import { vi } from "vitest";
import type { InvoiceScanClient } from "../../core/backend/invoiceScanClient";
import type { PermissionId } from "../../core/rules/permissions";
import { SYSTEM_PAYMENT_WALLETS } from "../../finance/wallets/paymentWallets";
import { listOpenPayables } from "../screen/supplierLists";
import { NO_SUPPLIER_WINDOWS, type SuppliersPanel } from "../screen/suppliersPanel";
import type { SuppliersShell } from "../screen/suppliersShell";
import { getSuppliersText } from "../screen/suppliersText";
import { normalizeSupplier } from "../supplierRecord";

/**
 * Data and windows are laid over the defaults key by key, but a list of permissions replaces the
 * default one: a test that still needs "inventory_edit" must name it again.
 */
interface PanelChanges {
  data?: Partial<SuppliersShell["data"]>;
  restaurantMode?: boolean;
  permissions?: PermissionId[];
  windows?: Partial<SuppliersPanel["windows"]>;
}

/**
 * Returns a store that buys from "El Sol" and has 400,000 available for that. Its actions only record that they were
 * called.
 */
export function createTestSuppliers({
  data,
  restaurantMode = false,
  permissions = ["inventory_edit"],
  windows,
}: PanelChanges = {}) {
  // The same object stands in the default list and is what onSaveSupplier returns, whatever it was
  // asked to save.
  const supplier = normalizeSupplier({ id: "sol", name: "El Sol" }, "store");
  const actions = {
    showNotification: vi.fn<SuppliersShell["actions"]["showNotification"]>(),
    onSaveSupplier: vi.fn<SuppliersShell["actions"]["onSaveSupplier"]>(async () => supplier),
    onCreatePurchase: vi.fn<SuppliersShell["actions"]["onCreatePurchase"]>(async () => {}),
    onPayPayable: vi.fn<SuppliersShell["actions"]["onPayPayable"]>(async () => {}),
    onCancelPurchase: vi.fn<SuppliersShell["actions"]["onCancelPurchase"]>(async () => {}),
    findPurchaseExpense: vi.fn<SuppliersShell["actions"]["findPurchaseExpense"]>(),
    onCreateStandaloneInvoice: vi.fn<SuppliersShell["actions"]["onCreateStandaloneInvoice"]>(async () => {}),
    onExportInvoices: vi.fn(async () => true),
    onCreateProductForSupplier: vi.fn(),
    readAvailableFunds: vi.fn<SuppliersShell["actions"]["readAvailableFunds"]>(async () => 400_000),
    onProductNeededInCloud: async () => {},
    onPrepareInvoiceScannerPosDraft: vi.fn(async () => {}),
    onInvoiceScannerApplied: vi.fn(),
  };
  // The given data is spread last, so a list passed in replaces the default list entirely.
  const shell: SuppliersShell = {
    data: {
      suppliers: [supplier],
      purchases: [],
      payables: [],
      payments: [],
      inventory: [],
      wallets: SYSTEM_PAYMENT_WALLETS,
      drawers: [],
      suppliersOnDevice: "whole",
      debtsOnDevice: "whole",
      purchasesOnDevice: "whole",
      ...data,
    },
    settings: {
      activeStoreId: "store",
      accountOwnerUid: "owner",
      profileInviteSessionId: "",
      actorProfile: { id: "luz", storeId: "store", name: "Luz", role: "sales", permissions },
      mayKeepBooks: false,
      isOnline: true,
      restaurantMode,
      invoiceScannerEnabled: true,
    },
    actions,
    invoiceScannerClient: {} as InvoiceScanClient,
  };
  // The open debts are worked out once, here. A test that needs some must pass payables in data,
  // as replacing them in the shell afterwards doesn't update the panel.
  const panel: SuppliersPanel = {
    shell,
    suppliers: shell.data.suppliers,
    openPayables: listOpenPayables(shell.data.payables),
    texts: getSuppliersText(restaurantMode),
    windows: { ...NO_SUPPLIER_WINDOWS, ...windows },
    show: vi.fn<SuppliersPanel["show"]>(),
  };
  return { panel, shell, actions };
}
