/*
 * Shows the searchable list of accounts, one card for each store row, or else a text that explains
 * why the list is empty. The search text and the filtered rows belong to the parent: typing goes
 * up through onSearch and comes back as new clients. Pressing a card only stores its row key as
 * the selection in the back office; whoever reads that selection opens the account. Each card also
 * filters the shared support threads, to show how many there are and whether one waits for an
 * answer.
 */
import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { getDeveloperClientRowKey } from "../../core/rules/directoryRows";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import type { ShowNotification } from "../../ui/feedback/notification";
import { CardList } from "../../ui/longList/CardList";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { useAccountThreads } from "./AccountSupport";
import type { AccountDirectory } from "./accountDirectory";
import { addAccount, selectAccount } from "./backOffice";

interface AccountsPanelProps {
  clients: readonly DeveloperClientRecord[];
  query: string;
  onSearch: (query: string) => void;
  /**
   * Read only when there are no clients to show. Rows that are already there stay visible while
   * the directory loads or after it failed.
   */
  state: AccountDirectory["state"];
  showNotification: ShowNotification;
}

/** Lists all clients, with a card for each store. */
export function AccountsPanel({ clients, ...search }: AccountsPanelProps) {
  // Everything except the clients stays together in one object, because the empty state needs all
  // of it, while the list needs only the search.
  const { query, onSearch } = search;
  return (
    <section aria-label="Cuentas" className="flex flex-col gap-3">
      <SearchInput
        label="Buscar cuentas"
        placeholder="Buscar por correo, cliente o tienda"
        value={query}
        onSearch={onSearch}
      />
      {clients.length > 0 ? (
        <CardList items={clients} readKey={getDeveloperClientRowKey} countColumns={countColumns} isStretched>
          {(client) => <AccountCard client={client} />}
        </CardList>
      ) : (
        <NoClients {...search} />
      )}
    </section>
  );
}

/**
 * Gives one column up to a width of 639 and two from 640 on.
 */
const countColumns = (width: number) => (width < 640 ? 1 : 2);

/**
 * The order of the checks matters. Loading and failure come first, because an empty list says
 * nothing about a search until the directory has been read.
 */
function NoClients({ query, onSearch, state, showNotification }: Omit<AccountsPanelProps, "clients">) {
  if (state === "loading") return <ScreenLoading label="Cargando cuentas..." />;
  if (state === "failed") {
    return (
      <EmptyPlace
        title="No se pudieron cargar las cuentas."
        text="Revisa la conexión y toca «Actualizar cuentas» para intentarlo de nuevo."
      />
    );
  }
  // A query with an @ is taken for an address, so it gets the offer to look beyond the loaded
  // list. This has to come before the general check for a query, which would otherwise catch it.
  if (query.includes("@")) {
    // A found account needs no message. Not found and failed are told apart: the failure handler
    // is the second argument of then, so it answers only for addAccount and not for an error
    // thrown while notifying.
    const searchAll = () =>
      addAccount(query).then(
        (isFound) => isFound || showNotification("Ninguna cuenta tiene ese correo.", "warning"),
        () => showNotification("No se pudo buscar la cuenta.", "error"),
      );
    // The list contains only the first accounts.
    const action = { label: "Buscar este correo en todas las cuentas", open: searchAll };
    return <EmptyPlace title="Ninguna cuenta de la lista tiene ese correo." action={action} />;
  }
  // A query of spaces alone doesn't count as a search and falls through to the last text.
  if (query.trim()) {
    return <EmptyPlace title="Ninguna cuenta coincide con la búsqueda." action={showAll(() => onSearch(""))} />;
  }
  return <EmptyPlace title="Aun no hay clientes registrados." />;
}

function AccountCard({ client }: { client: DeveloperClientRecord }) {
  // A missing uid becomes an empty text, since it is the last resort for the line that normally
  // shows the email.
  const { uid = "", email, name, developerStoreIndex, developerStoreCount } = client;
  const threads = useAccountThreads(client);
  const isWaiting = threads.some(({ unreadDeveloper }) => unreadDeveloper);
  // A missing count turns into NaN, and NaN > 1 is false, so such a row shows no store number,
  // just like an account with a single store.
  const storeCount = Number(developerStoreCount);
  // The index starts at 0: index 0 of 3 stores reads " - tienda 1/3".
  const place = storeCount > 1 ? ` - tienda ${Number(developerStoreIndex) + 1}/${storeCount}` : "";
  return (
    <button
      type="button"
      data-quorvi-account-card={getDeveloperClientRowKey(client)}
      onClick={() => selectAccount(getDeveloperClientRowKey(client))}
      className="flex h-full w-full items-start gap-3 rounded-card border border-line bg-surface p-3 text-left hover:border-ink"
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold">{name || "Cliente"}</span>
        <span className="block truncate text-muted text-small">{email || uid}</span>
        <span className="wrap-anywhere block text-small">
          {toText(client.storeName) || "Sin tienda"}
          {place}
        </span>
        <CatalogBadge client={client} />
      </span>
      <span className="shrink-0 text-right text-small">
        <span className="block text-caption text-muted">Soporte</span>
        <span className={threads.length ? `font-semibold tabular-nums ${isWaiting ? "text-warn" : ""}` : "text-muted"}>
          {threads.length || "Sin hilos"}
        </span>
      </span>
    </button>
  );
}

/** Shows in the list what waits for Quorvi's staff, so that nobody has to open each account. */
function CatalogBadge({ client }: { client: DeveloperClientRecord }) {
  // Documents that wait for review take precedence over a block, so a card that meets both
  // conditions shows only the badge that asks for work.
  if (client.catalogVerificationStatus === "pending_review") {
    return <QuorviStatusBadge tone="warning" label="Documentos por revisar" className="mt-2" />;
  }
  if (!isCatalogBlocked(toFields(client))) return null;
  return <QuorviStatusBadge tone="danger" label="Catálogo bloqueado" className="mt-2" />;
}
