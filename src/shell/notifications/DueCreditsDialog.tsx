/*
 * Tells whoever has opened a store which store credit falls due today, in a dialog over the page
 * they are on. Control runs downward: the outer component checks the store and its flag, the
 * middle one waits for a free moment and asks for the summary, and the innermost draws it. The
 * summary passes through a module-level store keyed by store and profile, so it outlives the
 * components that are unmounted meanwhile. The dialog is open exactly as long as the entry for the
 * present reader is set, and closing it clears that entry.
 */
import { useEffect } from "react";
import { create } from "zustand";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { formatMoney } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { getLayawayRemainingBalance } from "../../customers/credit/layawayPayments";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { openTab } from "../actions/selectTab";
import { useToday } from "../services/today";
import { mayOpenTab } from "../settings/tabAccess";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { getStoreRecords } from "../state/storeRecords";
import { type FiadoDueSummary, showFiadoDueNotices } from "./creditNotices";
import { isFirstRunCardDue } from "./firstRunOffer";
import { whenPageIsFree } from "./freePage";
import { listReminderOffsets } from "./nativeCreditReminders";

/**
 * The summaries that somebody still has to read. They come once a day, and must not be lost if the till is locked
 * meanwhile.
 */
const useUnreadSummaries = create<Record<string, FiadoDueSummary | undefined>>(() => ({}));

/** Says what store credit is due to whoever opens the store, on any page but the one that lists it. */
export function CreditNotices() {
  const { store, profile, flags } = useOpenStore();
  if (!store || !flags.fiadosEnabled) return null;
  // Without a chosen profile the key still needs a fixed second half, or the summary couldn't be
  // found again under the same name.
  const profileId = profile?.id ?? "admin";
  return <StoreCreditNotices store={store} profileId={profileId} canOpenCredits={mayOpenTab("fiados", flags)} />;
}

interface StoreCreditNoticesProps {
  store: StoreRecord;
  profileId: string;
  canOpenCredits: boolean;
}

function StoreCreditNotices({ store, profileId, canOpenCredits }: StoreCreditNoticesProps) {
  // With another key, another person hears of it anew, and another store's window closes.
  const reader = `${store.id}:${profileId}`;
  // Selects one reader's entry, so a summary stored for another person or store doesn't redraw
  // this one.
  const summary = useUnreadSummaries((summaries) => summaries[reader]);
  const layaways = useCollections((collections) => getStoreRecords(collections.layaways, store.id));
  const isListOpen = useNavigation(({ activeTab }) => activeTab === "fiados");
  const today = useToday();
  // Runs again when the credits, the day, the reader or the open page change. What whenPageIsFree
  // returns serves as the effect's cleanup, so it must stay the return value.
  useEffect(() => {
    const offsets = listReminderOffsets(store);
    // Nothing is asked for while the list itself is on screen, when the store has no reminder
    // offsets, or when it has no credits.
    if (isListOpen || offsets.length === 0 || layaways.length === 0) return;
    const owed = { storeId: store.id, profileId, layaways, offsets, today };
    // Orders are read at the moment the notice is worked out, not subscribed to. The figures are
    // current then, and a new sale meanwhile doesn't restart the wait.
    const readOrders = () => getStoreRecords(useCollections.getState().orders, store.id);
    return whenPageIsFree(
      () =>
        showFiadoDueNotices({ ...owed, orders: readOrders() }, (due) => useUnreadSummaries.setState({ [reader]: due })),
      () => !isFirstRunCardDue(),
    );
  }, [store, profileId, reader, layaways, isListOpen, today]);
  if (!summary) return null;
  // setState merges, so this empties one reader's entry and leaves those of the others.
  const close = () => useUnreadSummaries.setState({ [reader]: undefined });
  const openCredits = () => {
    // Going to the list doesn't hide the dialog by itself, because the open tab only holds back
    // the effect above. The entry has to be cleared as well.
    close();
    openTab("fiados");
  };
  return (
    <DueCreditsDialog summary={summary} onClose={close} onOpenCredits={canOpenCredits ? openCredits : undefined} />
  );
}

interface DueCreditsDialogProps {
  summary: FiadoDueSummary;
  onClose: () => void;
  /** Missing for profiles without that page. */
  onOpenCredits?: () => void;
}

/**
 * The heading uses count as it was given, not the length of rows: 1 reads "1 vencimiento", while 0
 * or 2 take the plural.
 */
function DueCreditsDialog({ summary: { count, total, rows }, onClose, onOpenCredits }: DueCreditsDialogProps) {
  return (
    <QuorviModal isOpen onClose={onClose} title="Fiados por cobrar hoy" maxWidth="sm:max-w-md">
      <div className="flex flex-col gap-4">
        <div>
          <p className="flex items-baseline gap-2">
            <span className="font-bold text-amount tabular-nums">{count}</span>
            {count === 1 ? "vencimiento" : "vencimientos"} para cobrar hoy
          </p>
          <p className="text-muted tabular-nums">Total aproximado: {formatMoney(total)}</p>
        </div>
        <ul className="flex flex-col divide-y divide-line border-line border-t">
          {rows.map((layaway) => (
            <li key={layaway.id} className="flex justify-between gap-4 py-2">
              <span className="min-w-0 font-medium">{firstText(layaway.customerName) || "Cliente"}</span>
              <span className="shrink-0 text-muted tabular-nums">
                Saldo: {formatMoney(getLayawayRemainingBalance(layaway))}
              </span>
            </li>
          ))}
        </ul>
        <ModalActions>
          <QuorviSecondaryButton onClick={onClose} className="only:col-span-full">
            Cerrar
          </QuorviSecondaryButton>
          {onOpenCredits && <QuorviPrimaryButton onClick={onOpenCredits}>Ver fiados</QuorviPrimaryButton>}
        </ModalActions>
      </div>
    </QuorviModal>
  );
}
