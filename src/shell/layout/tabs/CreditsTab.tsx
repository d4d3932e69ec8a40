/*
 * Shows a store's credits and lets the person collect, edit and open them. The outer component
 * waits for a store and a profile, and the inner one, keyed by both, gathers the lists, the choice
 * of cash drawers and the shared actions for the page. An edit turns a credit back into an order
 * for the cart, making up a minimal order when there is none.
 */
import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { CreditRecord } from "../../../customers/credit/paymentActions";
import { CreditsPage } from "../../../customers/credit/screen/CreditsPage";
import { describeDrawers } from "../../../finance/drawer/DrawerField";
import { findTransferAccount, getCreditPaymentShell } from "../../actions/creditPayments";
import { openOrderActions } from "../../actions/openOrderActions";
import { onEditOrderInCart } from "../../actions/orders";
import { openTab } from "../../actions/selectTab";
import { useOpenDrawers } from "../../loading/reachableDrawers";
import { useShownList } from "../../loading/wholeLists";
import { showNotification } from "../../services/notices";
import { useToday } from "../../services/today";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { getStoreRecords } from "../../state/storeRecords";

export default function CreditsTab() {
  const { store, profile, flags } = useOpenStore();
  if (!store || !profile) return null;
  // Another person, or another store, finds nothing open.
  return <StoreCredits key={`${store.id}:${profile.id}`} store={store} hasCart={flags.inventoryEnabled} />;
}

function StoreCredits({ store, hasCart }: { store: StoreRecord; hasCart: boolean }) {
  // Each selected list is compared on its own, so the page is drawn again when one of the three
  // changes and not at every change of the collections.
  const lists = useCollections(
    useShallow((collections) => ({
      layaways: getStoreRecords(collections.layaways, store.id),
      orders: getStoreRecords(collections.orders, store.id),
      activeCustomers: getStoreRecords(collections.customers, store.id),
    })),
  );
  const reachable = useOpenDrawers();
  const cashDrawers = useMemo(() => {
    // Drawers that aren't counted yet are preferred. With one's own drawer A counted and somebody
    // else's B not, just B is offered. If all of them are counted, all are offered.
    const open = reachable.filter(({ isCounted }) => !isCounted);
    // Each credit has an amount of its own, so no count can be compared with it.
    const drawers = open.length > 0 ? open : reachable;
    // Without somebody else's drawer there is nothing to choose. An empty list ends here too,
    // because every() is true for it.
    if (drawers.every(({ isOwn }) => isOwn)) return undefined;
    // The own drawer is looked for among those offered. In the example above A was filtered out,
    // so own is "" although the person has a drawer.
    return { ...describeDrawers("arrives", drawers), own: drawers.find(({ isOwn }) => isOwn)?.shiftId ?? "" };
  }, [reachable]);
  // Some props call hooks in place. That works because nothing in this component returns before
  // this point, and it must stay so.
  return (
    <CreditsPage
      {...lists}
      {...actions}
      onAddManualItem={hasCart ? addManualItem : undefined}
      transferAccountName={useCollections((collections) => findTransferAccount(collections, store.id).name)}
      cashDrawers={cashDrawers}
      today={useToday()}
      creditsOnDevice={useShownList("layaways", store.id)}
    />
  );
}

/**
 * void drops the result of openTab, so the handler returns nothing to the page.
 */
const addManualItem = () => void openTab("pos", { tillDialog: "manual-item" });

const actions = {
  getPaymentShell: getCreditPaymentShell,
  showNotification,
  // The order may be null, as a credit doesn't need to have one. The layaway itself goes along as
  // a snapshot in either case.
  onEditLayawayOrder(layaway: CreditRecord, order: CreditRecord | null) {
    // An empty orderId counts as missing as well. A layaway with id "7" and no order gets
    // "layaway-7", which differs from its own id.
    const id = String(layaway.orderId || `layaway-${layaway.id}`);
    const known = order ?? { id, layawayId: layaway.id, sourceType: "layaway" as const, paymentMethod: "Fiado" };
    return onEditOrderInCart(known, { transactionKind: "layaway", layawaySnapshot: layaway });
  },
  onOpenLayawayOrderActions: (order: CreditRecord) => openOrderActions(order, "fiados"),
};
