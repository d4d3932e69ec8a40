/*
 * Pairs the stock rows of one product with targets on the marketplace and hands the finished pairs
 * to onLink. Rows come from the product and targets from the listing, and assignTargets joins
 * them, giving way to what the user has already chosen. State is small: the held pairs and the key
 * of the row whose picker is open. A choice in TargetDialog updates the held pairs, from which the
 * assignment and the rows to save are worked out again. Nothing is sent from here until the
 * confirm button is pressed.
 */
import { ArrowLeftRight, ChevronDown } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { formatCount } from "../../../catalog/metrics/numbers";
import type { MercadoLibreListing, MercadoLibreMappingRow } from "../../../core/backend/mercadoLibreRecords";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { InventoryMediaImage } from "../../../inventory/media/InventoryMediaImage";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { getProductName } from "../linkableProducts";
import type { MercadoLibreChannel } from "../useMercadoLibreChannel";
import { type Assignment, assignTargets, chooseTarget, listMappingRows } from "./assignTargets";
import { ListingThumbnail } from "./ListingThumbnail";
import { listProductLinkRows, type ProductLinkRow } from "./linkRows";
import { type ListingLinkTarget, listMappingTargets } from "./linkTargets";
import { TargetDialog } from "./TargetDialog";
import { TargetSummary } from "./TargetSummary";

interface MappingDialogProps {
  channel: MercadoLibreChannel;
  listing: MercadoLibreListing;
  /** All listings that were loaded so far. Variants that the marketplace sells separately can be among them. */
  knownListings: readonly MercadoLibreListing[];
  product: InventoryProduct;
  /** The id of the product whose link is edited. Empty for a new link. */
  editedProductId: string;
  /**
   * Called with a complete set of pairs only, because listMappingRows returns undefined for a
   * partial one and the button then does nothing.
   */
  onLink: (mappingRows: MercadoLibreMappingRow[]) => void;
  onChangeProduct: () => void;
  onClose: () => void;
}

/**
 * One shared empty map can serve as the start value because it is never changed in place:
 * chooseTarget copies the assignment before it edits it.
 */
const NOTHING_HELD: Assignment = new Map();

/** Chooses which variation on the marketplace uses the stock of which variant. Obvious pairs are linked already. */
export function MappingDialog(props: MappingDialogProps) {
  const { channel, listing, knownListings, product, editedProductId, onLink, onChangeProduct, onClose } = props;
  const { inventory, canChange, busyKey } = channel;
  // Pairs that must survive the next matching run. It stays empty until the first choice; the
  // pairs found by the rules are not stored here before that.
  const [held, setHeld] = useState(NOTHING_HELD);
  const [rowKey, setRowKey] = useState("");

  const rows = useMemo(() => listProductLinkRows(product, inventory), [product, inventory]);
  // The row count decides how wide the choice is. With three rows and a listing without
  // variations, other known listings without variations are offered too; with one row, it is just
  // this listing. The list is empty if the listing is linked to a product other than the edited
  // one, and then the rows are disabled and the warning appears.
  const targets = useMemo(
    () => listMappingTargets(listing, knownListings, { rowCount: rows.length, editedProductId }),
    [listing, knownListings, rows.length, editedProductId],
  );
  // Derived on render instead of stored, so it follows changes in rows and targets. Held pairs are
  // placed first, and the matching rules then fill the rows that are left. A held target that is
  // no longer among the targets is dropped, which opens its row to the rules again.
  const assignment = useMemo(
    () => assignTargets(rows, targets, held, { listingId: listing.id, productName: product.name }),
    [rows, targets, held, listing.id, product.name],
  );
  // Undefined keeps the confirm button disabled. Three rows against two variations can never fill
  // the third row. Two rows against three variations fail as well, because one variation of the
  // listing would stay unused.
  const mappingRows = listMappingRows(listing, rows, targets, assignment);
  // An empty key, or one that isn't among the current rows, finds nothing and so keeps the picker
  // closed.
  const chosenRow = rows.find(({ key }) => key === rowKey);
  return (
    <>
      <QuorviModal
        isOpen
        title={editedProductId ? "Actualizar vinculacion" : "Relacionar variables"}
        mobileFull
        maxWidth="sm:max-w-2xl"
        backLayerId="admin:marketplaces:variant-mapping"
        backLayerLabel="Relacionar variables"
        backLayerPriority={950}
        bodyClassName="flex flex-col gap-4"
        onClose={onClose}
      >
        <div className="grid grid-cols-2 gap-2">
          <Side name="Mercado Libre" title={listing.title}>
            <ListingThumbnail src={listing.thumbnail} className="size-11" />
          </Side>
          <Side name="Quorvi" title={getProductName(product)}>
            <InventoryMediaImage product={product} className="size-11" iconSize={22} />
          </Side>
        </div>
        <QuorviSecondaryButton
          icon={ArrowLeftRight}
          disabled={busyKey !== ""}
          onClick={onChangeProduct}
          className="self-start"
        >
          Cambiar producto
        </QuorviSecondaryButton>
        <div>
          <h3 className="font-semibold">Correspondencia de stock</h3>
          <p className="text-muted">
            Cada variable de Quorvi debe apuntar a una sola variante o publicacion de Mercado Libre. Quorvi enviara el
            stock de esa fila despues de confirmar.
          </p>
        </div>
        <CountNotice listing={listing} rowCount={rows.length} />
        <ul className="flex flex-col gap-3">
          {rows.map((row) => (
            <MappingRow
              key={row.key}
              row={row}
              target={targets.find(({ key }) => key === assignment.get(row.key))}
              isDisabled={targets.length === 0 || busyKey !== ""}
              onOpen={() => setRowKey(row.key)}
            />
          ))}
        </ul>
        {targets.length === 0 && (
          <p role="alert" className="rounded-control bg-warn-ground p-3 text-warn">
            No hay publicaciones disponibles para completar esta relacion.
          </p>
        )}
        <ModalActions className="mt-auto">
          <QuorviSecondaryButton onClick={onClose}>Cancelar</QuorviSecondaryButton>
          <QuorviPrimaryButton
            disabled={!canChange || !mappingRows}
            loading={busyKey === LINK}
            onClick={() => mappingRows && onLink(mappingRows)}
          >
            {editedProductId ? "Guardar vinculacion" : "Vincular y sincronizar"}
          </QuorviPrimaryButton>
        </ModalActions>
      </QuorviModal>
      {chosenRow && (
        <TargetDialog
          row={chosenRow}
          targets={targets}
          assignment={assignment}
          onChoose={(targetKey) => {
            // Holds the whole assignment, so pairs that the rules had found become fixed along
            // with this choice. If row A has target 1 and row B has target 2, choosing 2 for A
            // gives B target 1. If A had none, B loses its target, and the rules may then find it
            // another one.
            setHeld(chooseTarget(assignment, chosenRow.key, targetKey));
            setRowKey("");
          }}
          onClose={() => setRowKey("")}
        />
      )}
    </>
  );
}

/** The key of the operation that links a listing. */
export const LINK = "link";

/**
 * The children are the picture, which comes from a different component for each side.
 */
function Side({ name, title, children }: { name: string; title: string; children: ReactNode }) {
  return (
    <div className="flex min-w-0 items-center gap-3 rounded-card bg-surface-2 p-3 max-sm:flex-col max-sm:items-start">
      {children}
      <div className="min-w-0">
        <p className="text-muted text-small">{name}</p>
        <p className="wrap-anywhere font-medium">{title}</p>
      </div>
    </div>
  );
}

/**
 * Three variations against two rows give the red alert, because such a link can't be completed. No
 * variations and four rows give the hint about separate listings. Equal counts, or no variations
 * and at most one row, give nothing.
 */
function CountNotice({ listing: { variations }, rowCount }: { listing: MercadoLibreListing; rowCount: number }) {
  if (variations.length > 0 && variations.length !== rowCount) {
    return (
      <p role="alert" className="rounded-control bg-bad-ground p-3 text-bad">
        {`Mercado Libre tiene ${variations.length} variante(s) y el producto de Quorvi tiene ${rowCount}. Deben coincidir para vincular todas correctamente.`}
      </p>
    );
  }
  // Past the check above, a listing with variations has exactly as many as there are rows, so
  // there is nothing to tell.
  if (variations.length > 0 || rowCount <= 1) return null;
  return (
    <p className="rounded-control bg-info-ground p-3 text-info">
      Mercado Libre maneja estas variables como publicaciones separadas. Selecciona una publicacion cargada para cada
      variable de Quorvi.
    </p>
  );
}

interface MappingRowProps {
  row: ProductLinkRow;
  /**
   * Undefined while the row has no pair, which shows the dashed placeholder instead of a summary.
   */
  target: ListingLinkTarget | undefined;
  isDisabled: boolean;
  onOpen: () => void;
}

function MappingRow({ row: { label, stock, sku }, target, isDisabled, onOpen }: MappingRowProps) {
  return (
    <li aria-label={label} className="grid gap-3 rounded-card border border-line p-3 sm:grid-cols-[1fr_1.5fr]">
      <div className="flex min-w-0 flex-col justify-center">
        <p className="wrap-anywhere font-semibold">{label}</p>
        <p className="tabular-nums">{`Stock ${formatCount(stock)}`}</p>
        <p className="wrap-anywhere text-muted text-small">{sku ? `SKU Quorvi ${sku}` : "Sin SKU interno"}</p>
      </div>
      <button
        type="button"
        aria-haspopup="dialog"
        disabled={isDisabled}
        onClick={onOpen}
        className={`flex min-h-16 min-w-0 items-center gap-3 rounded-control border p-2 text-left enabled:hover:border-ink disabled:text-muted ${target ? "border-line" : "border-muted border-dashed"}`}
      >
        {target ? (
          <TargetSummary target={target} />
        ) : (
          <>
            <ListingThumbnail src="" className="size-11" />
            <span className="min-w-0 flex-1 text-muted">Seleccionar destino en Mercado Libre</span>
          </>
        )}
        <ChevronDown size={16} aria-hidden className="shrink-0 text-muted" />
      </button>
    </li>
  );
}
