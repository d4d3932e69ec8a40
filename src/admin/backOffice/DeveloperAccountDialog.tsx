/*
 * Shows one store row of an account with its figures, the deletion button, the reviews of store
 * and catalog, and the support threads. The row from the directory is there at once; the store's
 * own record and its catalogs come from useClientStore and are laid over the row when they arrive.
 * The figures, the catalog review and the support section all receive this merged client, so they
 * agree with each other. Deleting and closing are left to the parent through callbacks.
 */
import { Trash2 } from "lucide-react";
import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { ShowNotification } from "../../ui/feedback/notification";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { Tiles } from "../../ui/Tiles";
import { Marked } from "./AccountSection";
import { AccountSupport, useAccountThreads } from "./AccountSupport";
import { useBackOffice } from "./backOffice";
import { OnlineStoreReview } from "./OnlineStoreReview";
import { useClientStore } from "./useClientStore";
import { CatalogReview } from "./verification/CatalogReview";
import type { Reviewer } from "./verification/decideVerification";

interface DeveloperAccountDialogProps {
  /** The directory's row for one store of the account. */
  row: DeveloperClientRecord;
  /** The signed-in member of Quorvi's staff. */
  reviewer: Reviewer;
  /**
   * True while the parent works on this account's deletion; it puts the button into its loading
   * state.
   */
  isDeleting: boolean;
  onDelete: () => void;
  onClose: () => void;
  showNotification: ShowNotification;
}

/** Shows everything that Quorvi's staff can see of an account and do for it. */
export function DeveloperAccountDialog(props: DeveloperAccountDialogProps) {
  const { row, reviewer, showNotification } = props;
  const uid = toText(row.uid);
  // The store named by the catalog verification wins over the row's own store. The same id serves
  // for reading the store and as the place of the catalog review, so both concern the same store.
  const storeId = toText(row.catalogVerificationStoreId || row.storeId);
  const { store, catalogs } = useClientStore(uid, storeId);
  // Until the store is there, the row alone is shown. Afterwards the store decides even where it
  // lacks a field: without catalogEnabled the result is false, although the row may say true, and
  // a missing verification status becomes "not_submitted". Only the name falls back to the row's.
  const client = store ? layStoreOver(row, store) : row;
  return (
    <QuorviModal isOpen onClose={props.onClose} title="Cuenta developer" maxWidth="sm:max-w-3xl" mobileFull>
      <div data-quorvi-developer-account={uid} className="flex flex-col gap-4">
        <header className="wrap-anywhere">
          <p className="text-caption text-muted">Cuenta unificada</p>
          <h3 className="font-semibold text-title">{toText(client.storeName) || client.name || "Tienda"}</h3>
          <p className="text-muted">{client.email || toText(client.ownerEmail) || uid}</p>
        </header>
        <AccountFigures client={client} />
        <QuorviSecondaryButton
          icon={Trash2}
          loading={props.isDeleting}
          onClick={props.onDelete}
          className="self-start text-bad!"
        >
          Eliminar cuenta
        </QuorviSecondaryButton>
        <OnlineStoreReview
          store={store ?? { ...row, name: row.storeName || row.name }}
          showNotification={showNotification}
        />
        <CatalogReview
          client={client}
          place={{ uid, storeId }}
          catalogs={catalogs}
          reviewer={reviewer}
          showNotification={showNotification}
        />
        <AccountSupport client={client} />
      </div>
    </QuorviModal>
  );
}

/** Adds the store's own data to the row. They take precedence over the directory's copy. */
const layStoreOver = (row: DeveloperClientRecord, store: Fields): DeveloperClientRecord => ({
  ...row,
  storeName: toText(store.name) || row.storeName,
  catalogEnabled: store.catalogEnabled === true,
  catalogStatus: toText(store.catalogStatus) || "ready",
  catalogAccessBlocked: store.catalogAccessBlocked === true,
  catalogVerificationStatus: toText(store.catalogVerificationStatus) || "not_submitted",
});

/**
 * Summarises support and catalog in two tiles, each coloured only when it needs attention.
 */
function AccountFigures({ client }: { client: DeveloperClientRecord }) {
  const threads = useAccountThreads(client);
  const isLoading = useBackOffice(({ areThreadsLoading }) => areThreadsLoading);
  const isUnread = threads.some(({ unreadDeveloper }) => unreadDeveloper);
  const isBlocked = isCatalogBlocked(toFields(client));
  // Known threads win over the loading state: with 3 threads the tile keeps saying "3 hilo(s)"
  // during a reload, and "Cargando..." appears only while there are none.
  const support = threads.length ? `${threads.length} hilo(s)` : isLoading ? "Cargando..." : "Sin hilos cargados";
  // A block is checked first, because a catalog can be enabled and blocked at the same time, and
  // then "Activo" would mislead.
  const catalog = isBlocked ? "Bloqueado" : client.catalogEnabled ? "Activo" : "No activo";
  return (
    <Tiles
      tiles={[
        [
          "Soporte",
          <Marked key="support" tone={isUnread && "text-warn"}>
            {support}
          </Marked>,
        ],
        [
          "Catalogo",
          <Marked key="catalog" tone={isBlocked && "text-bad"}>
            {catalog}
          </Marked>,
        ],
      ]}
    />
  );
}
