/*
 * Draws the details of one listing in a modal and offers the actions that fit its link. The
 * listing and the callbacks come from LinkView, which decides what opens next; the channel
 * supplies the permission, the running operation and the product names. An unlinked listing can be
 * linked, while a linked one can be edited or unlinked. The dialog has no state of its own, so a
 * changed link appears once the parent passes another listing or closes it.
 */
import { formatCount } from "../../../catalog/metrics/numbers";
import type { MercadoLibreListing } from "../../../core/backend/mercadoLibreRecords";
import { formatPesos } from "../../../core/rules/money";
import { NewTabLink } from "../../../ui/controls/NewTabLink";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { MercadoLibreChannel } from "../useMercadoLibreChannel";
import { ListingThumbnail } from "./ListingThumbnail";
import { getListingStatusLabel } from "./listingStatus";

interface ListingDialogProps {
  channel: MercadoLibreChannel;
  listing: MercadoLibreListing;
  /**
   * LinkView goes straight to the choice of a product here, without a request.
   */
  onLink: () => void;
  /**
   * LinkView first loads the listings that belong to the link, under the key LOAD_LINK. This
   * dialog stays open meanwhile, with the edit button loading.
   */
  onEdit: () => void;
  /**
   * LinkView passes the linked product's id on, not the listing's. Unlinking therefore concerns
   * the product, which can have several listings.
   */
  onUnlink: () => void;
  onClose: () => void;
}

/** Shows what the marketplace says about a listing, and the product whose stock it uses. */
export function ListingDialog({ channel, listing, onLink, onEdit, onUnlink, onClose }: ListingDialogProps) {
  // busyKey is compared with LOAD_LINK for editing and with a key made from the product's id for
  // unlinking: for product "p1" that is "unlink-p1". The channel's unlinkProduct has to use the
  // same form for the button to show that it is loading.
  const { canChange, busyKey, productNames } = channel;
  const { id, title, status, thumbnail, permalink, variations, linked, linkedProductId } = listing;
  // The badge puts the link before the marketplace's status, so a paused listing that is linked
  // reads "Vinculada con Quorvi". A linked listing without a product id keeps both link buttons
  // disabled, as there is no product to edit or unlink. If the product isn't among the known
  // names, a general text stands in for it. With a permalink, the link to the marketplace takes
  // the place of the "Cerrar" button, and closing is left to the modal's own onClose.
  return (
    <QuorviModal
      isOpen
      title="Detalle de publicacion"
      backLayerId="admin:marketplaces:listing-detail"
      backLayerPriority={930}
      bodyClassName="flex flex-col gap-4"
      onClose={onClose}
    >
      <div className="flex gap-4">
        <ListingThumbnail src={thumbnail} className="size-28" />
        <div className="flex min-w-0 flex-col items-start gap-1">
          <h3 className="wrap-anywhere font-semibold">{title}</h3>
          <p className="text-muted text-small">{id}</p>
          <QuorviStatusBadge tone={linked ? "success" : undefined}>
            {linked ? "Vinculada con Quorvi" : getListingStatusLabel(status) || "Sin estado"}
          </QuorviStatusBadge>
        </div>
      </div>
      <dl className="divide-y divide-line rounded-card border border-line px-3">
        {describeListing(listing).map(([name, value]) => (
          <div key={name} className="flex justify-between gap-4 py-2">
            <dt className="text-muted">{name}</dt>
            <dd className="wrap-anywhere text-right font-medium tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
      {variations.length > 0 && (
        <section aria-label="Variantes de Mercado Libre" className="flex flex-col gap-1">
          <h4 className="font-semibold">Variantes de Mercado Libre</h4>
          <ul className="divide-y divide-line">
            {variations.map((variation) => (
              <li key={variation.id} className="flex items-center justify-between gap-4 py-2">
                <span className="min-w-0">
                  <span className="wrap-anywhere block font-medium">{variation.name || "Variante"}</span>
                  <span className="wrap-anywhere block text-muted text-small">
                    {variation.sellerSku ? `SKU ${variation.sellerSku}` : `ID ${variation.id}`}
                  </span>
                </span>
                <span className="shrink-0 tabular-nums">{`Stock ${formatCount(variation.availableQuantity)}`}</span>
              </li>
            ))}
          </ul>
        </section>
      )}
      {linked && <p>{`Vinculada con ${productNames.get(linkedProductId) ?? "un producto de Quorvi"}.`}</p>}
      <div data-quorvi-modal-actions="true" className="flex flex-wrap gap-2 *:flex-auto">
        {permalink ? (
          <NewTabLink href={permalink}>Abrir en Mercado Libre</NewTabLink>
        ) : (
          <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
        )}
        {linked && (
          <QuorviSecondaryButton
            disabled={!canChange || !linkedProductId}
            loading={busyKey === `unlink-${linkedProductId}`}
            onClick={onUnlink}
            className="enabled:text-bad"
          >
            Cancelar vinculacion
          </QuorviSecondaryButton>
        )}
        {linked ? (
          <QuorviPrimaryButton
            disabled={!canChange || !linkedProductId}
            loading={busyKey === LOAD_LINK}
            onClick={onEdit}
          >
            Editar vinculacion
          </QuorviPrimaryButton>
        ) : (
          <QuorviPrimaryButton disabled={!canChange} onClick={onLink}>
            Vincular con Quorvi
          </QuorviPrimaryButton>
        )}
      </div>
    </QuorviModal>
  );
}

/** The key of the operation that loads a link for editing. */
export const LOAD_LINK = "load-linked-listings";

/**
 * Gives pairs of a label and a text, in the order in which they are displayed. The labels also
 * serve as React keys, so they have to differ from one another. Several SKUs are joined, as in
 * "A1, B2", and an empty list gives "Sin SKU".
 */
const describeListing = ({ price, availableQuantity, soldQuantity, sellerSkus }: MercadoLibreListing) => [
  ["Precio en Mercado Libre", formatPesos(price)],
  ["Stock publicado", formatCount(availableQuantity)],
  ["Unidades vendidas", formatCount(soldQuantity)],
  ["SKU", sellerSkus.join(", ") || "Sin SKU"],
];
