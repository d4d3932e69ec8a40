/*
 * Renders one page of marketplace listings as rows that can be filtered, searched, paged and
 * opened. The rows, the paging numbers and the loading state come in through the listings prop,
 * and the status filter belongs to the parent too, so the search text is the only state kept here.
 * Rows pass from the page through findListings to ListingRow, and a click hands the listing back
 * through onOpen. The step buttons ask for a new start offset, and the result returns through the
 * same prop.
 */
import { RefreshCw } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { formatCount } from "../../../catalog/metrics/numbers";
import type { MercadoLibreListing, MercadoLibrePaging } from "../../../core/backend/mercadoLibreRecords";
import { formatPesos } from "../../../core/rules/money";
import { createSearchMatcher } from "../../../core/rules/search";
import { PageSteps } from "../../../ui/controls/PageSteps";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { ListingThumbnail } from "./ListingThumbnail";
import { getListingStatusLabel } from "./listingStatus";
import type { useListings } from "./useListings";

interface ListingsPageProps {
  /**
   * Only the type of the hook is imported here, so the hook has to run in a parent that passes its
   * result down.
   */
  listings: ReturnType<typeof useListings>;
  statusFilter: string;
  onStatusFilter: (status: string) => void;
  /** The names of the products that may be sold on the marketplace, by their ids. */
  productNames: ReadonlyMap<string, string>;
  onOpen: (listing: MercadoLibreListing) => void;
}

const STATUSES = [
  { value: "", label: "Todos los estados" },
  { value: "active", label: "Activas" },
  { value: "paused", label: "Pausadas" },
  { value: "under_review", label: "En revision" },
  { value: "closed", label: "Cerradas" },
];

/** Shows one page of the seller's listings. The search only covers this page. */
export function ListingsPage({ listings, statusFilter, onStatusFilter, productNames, onOpen }: ListingsPageProps) {
  const { page, paging, isLoading, errorText, load, reload } = listings;
  // With offset 40, limit 20 and total 45, the previous step starts at 20, and there is no next
  // step because 60 isn't below 45. The previous start is held at 0, so offset 10 with limit 20
  // goes back to 0 and not to -10.
  const { offset, limit, total } = paging;
  const [search, setSearch] = useState("");
  const found = useMemo(() => findListings(page, search), [page, search]);
  const section = useRef<HTMLElement>(null);
  const turnTo = (start: number) => {
    // The buttons are below the last row, so the next page has to be scrolled to its first one.
    section.current?.scrollIntoView({ behavior: "instant" });
    void load(start);
  };
  // The order of the cases below matters. An error replaces the rows, and rows that are still
  // there during a load stay visible but dimmed. The loading screen needs an empty page, so a
  // search without matches shows the empty text even while a load is running.
  return (
    <section ref={section} aria-label="Publicaciones" aria-busy={isLoading} className="flex flex-col gap-3">
      <div className="grid grid-cols-[1fr_auto] gap-2 sm:grid-cols-[1fr_13rem_auto]">
        <SearchInput
          label="Buscar publicacion"
          placeholder="Buscar por nombre, ID o SKU"
          value={search}
          onSearch={setSearch}
          boxClassName="max-sm:col-span-2"
        />
        <QuorviSelect
          ariaLabel="Estado"
          modalTitle="Estado de la publicación"
          value={statusFilter}
          options={STATUSES}
          onChange={onStatusFilter}
        />
        <QuorviSecondaryButton
          icon={RefreshCw}
          title="Recargar publicaciones"
          aria-label="Recargar publicaciones"
          loading={isLoading}
          autoLoading={false}
          onClick={() => reload()}
          className="px-3"
        />
      </div>
      {errorText ? (
        <p role="alert" className="rounded-control bg-bad-ground p-3 text-bad">
          {errorText}
        </p>
      ) : found.length > 0 ? (
        <ul
          className={`flex flex-col divide-y divide-line rounded-card border border-line ${isLoading ? "opacity-60" : ""}`}
        >
          {found.map((listing) => (
            <li key={listing.id}>
              <ListingRow listing={listing} linkedName={productNames.get(listing.linkedProductId)} onOpen={onOpen} />
            </li>
          ))}
        </ul>
      ) : isLoading && page.length === 0 ? (
        <ScreenLoading label="Cargando publicaciones..." />
      ) : (
        <EmptyPlace text="No hay publicaciones en esta pagina con ese filtro." />
      )}
      <PageSteps
        text={describeRange(paging)}
        onPrevious={!isLoading && offset > 0 ? () => turnTo(Math.max(0, offset - limit)) : undefined}
        onNext={!isLoading && offset + limit < total ? () => turnTo(offset + limit) : undefined}
      />
    </section>
  );
}

/**
 * Puts all searchable texts of a listing into one list for the matcher. A listing with one seller
 * SKU and two variations yields seven: the id, the title, the SKU, and a name and SKU per
 * variation. A match in one variation keeps the whole listing.
 */
function findListings(page: readonly MercadoLibreListing[], search: string): readonly MercadoLibreListing[] {
  const matches = createSearchMatcher(search);
  return page.filter(({ id, title, sellerSkus, variations }) =>
    matches([id, title, ...sellerSkus, ...variations.flatMap(({ name, sellerSku }) => [name, sellerSku])]),
  );
}

/**
 * Offset 40, limit 20 and total 45 give "41-45 de 45". A total of 0, or an offset at or past the
 * total, gives "Sin resultados". The numbers ignore the search, which hides rows without changing
 * the paging.
 */
const describeRange = ({ offset, limit, total }: MercadoLibrePaging): string =>
  offset < total ? `${offset + 1}-${Math.min(offset + limit, total)} de ${total}` : "Sin resultados";

interface ListingRowProps {
  listing: MercadoLibreListing;
  linkedName: string | undefined;
  onOpen: (listing: MercadoLibreListing) => void;
}

/**
 * The default name steps in when the map of product names has no entry for the linked id, and it
 * is shown for linked listings only. Being linked also wins over the status in the badge, so a
 * paused listing that is linked reads "Vinculada".
 */
function ListingRow({ listing, linkedName = "Producto Quorvi", onOpen }: ListingRowProps) {
  const { id, title, status, price, availableQuantity, thumbnail, variationCount, linked } = listing;
  const variations = variationCount > 0 ? `${variationCount} variacion(es)` : "Producto sin variaciones";
  return (
    <button
      type="button"
      aria-label={`Abrir detalle de ${title}`}
      onClick={() => onOpen(listing)}
      className="flex w-full items-center gap-3 p-3 text-left hover:bg-surface-2"
    >
      <ListingThumbnail src={thumbnail} className="size-14" />
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="wrap-anywhere font-medium">{title}</span>
          <QuorviStatusBadge tone={linked ? "success" : undefined}>
            {linked ? "Vinculada" : getListingStatusLabel(status)}
          </QuorviStatusBadge>
        </span>
        <span className="text-small tabular-nums">
          {`${id} - ${formatPesos(price)} - Stock ML ${formatCount(availableQuantity)}`}
        </span>
        <span className="wrap-anywhere text-muted text-small">
          {linked ? `${variations} - ${linkedName}` : variations}
        </span>
      </span>
      <span className="shrink-0 text-muted text-small">Ver</span>
    </button>
  );
}
