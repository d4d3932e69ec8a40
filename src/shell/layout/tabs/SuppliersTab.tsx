import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { callableClientSettings } from "../../../core/backend/callableClientSettings";
import { createInvoiceScanClient } from "../../../core/backend/invoiceScanClient";
import { resolveStoreMediaOwner } from "../../../core/backend/storeOwnership";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { SuppliersPage } from "../../../suppliers/screen/SuppliersPage";
import type { SuppliersShell } from "../../../suppliers/screen/suppliersShell";
import { onPrepareInvoiceScannerPosDraft } from "../../actions/invoiceCart";
import { showNotification } from "../../services/notices";
import type { AccessFlags } from "../../settings/accessFlags";
import { useCollections } from "../../state/collections";
import { useInvite } from "../../state/invite";
import { useOpenStore } from "../../state/openStore";
import { useSession } from "../../state/session";
import { getStoreRecords } from "../../state/storeRecords";

const invoiceScannerClient = createInvoiceScanClient(callableClientSettings);

export default function SuppliersTab() {
  const { store, profile, flags } = useOpenStore();
  // Another person, or another store, finds nothing open.
  return store && <StoreSuppliers key={`${store.id}:${profile?.id}`} store={store} profile={profile} flags={flags} />;
}

interface StoreSuppliersProps {
  store: StoreRecord;
  profile: TeamProfile | null;
  flags: AccessFlags;
}

function StoreSuppliers({ store, profile, flags: { restaurantMode } }: StoreSuppliersProps) {
  const data = useSupplierRecords(store.id);
  const isOnline = useSession((session) => session.isOnline);
  const uid = useSession(({ authUser }) => authUser?.uid ?? "");
  const invited = useInvite(({ session }) => session);
  const shell = useMemo<SuppliersShell>(() => {
    const { accountOwnerUid, profileInviteSessionId } = resolveStoreMediaOwner(store.id, uid, invited);
    return {
      data,
      settings: {
        activeStoreId: store.id,
        ...{ accountOwnerUid, profileInviteSessionId, isOnline, restaurantMode },
        actorProfile: profile,
        invoiceScannerEnabled: true,
      },
      actions,
      invoiceScannerClient,
    };
  }, [data, store.id, profile, uid, invited, isOnline, restaurantMode]);
  return <SuppliersPage shell={shell} />;
}

function useSupplierRecords(storeId: string): SuppliersShell["data"] {
  return useCollections(
    useShallow((collections) => ({
      suppliers: getStoreRecords(collections.suppliers, storeId),
      purchases: getStoreRecords(collections.supplier_purchases, storeId),
      payables: getStoreRecords(collections.supplier_payables, storeId),
      payments: getStoreRecords(collections.supplier_payments, storeId),
      inventory: getStoreRecords(collections.inventory, storeId),
    })),
  );
}

const isNotThere = async () => {
  throw new Error("supplier-action-missing");
};

const actions: SuppliersShell["actions"] = {
  showNotification,
  onSaveSupplier: isNotThere,
  onCreatePurchase: isNotThere,
  onPayPayable: isNotThere,
  onCreateStandaloneInvoice: isNotThere,
  onExportInvoices: isNotThere,
  onCreateProductForSupplier: () => {},
  readAvailableProfit: async () => undefined,
  onPrepareInvoiceScannerPosDraft,
  onInvoiceScannerApplied: () => {},
};
