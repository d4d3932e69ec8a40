/*
 * Draws one found product with its warnings, pictures, details, variants and add-ons, and lets
 * people include it or type a missing price. The card keeps no state of its own: `PriceEntry` and
 * `IncludeToggle` patch the item in the store by its `importId`, and the result comes back through
 * the `item` prop. The card is memoized, so a change shows only if the patched item is a new
 * object. A suspected duplicate takes a detour, because including it first asks for a decision
 * through `duplicateId`.
 */
import { Check } from "lucide-react";
import { memo, type ReactNode } from "react";
import { toAmount } from "../../../core/rules/recordAmounts";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { type CatalogImport, isItemSelected, patchReviewItem } from "../catalogImport";
import type { CatalogImportReviewItem } from "../importResult";
import { confidenceLabel, formatImportPrice } from "../importTexts";
import { ImportItemWarnings } from "./ImportItemWarnings";
import { ItemPhotos } from "./ItemPhotos";

interface ReviewItemCardProps {
  panel: CatalogImport;
  item: CatalogImportReviewItem;
  /** The position in the list, beginning with 1. */
  place: number;
}

/** Shows a found product as its source describes it. It can be changed in the form that opens afterwards. */
export const ReviewItemCard = memo(function ReviewItemCard({ panel, item, place }: ReviewItemCardProps) {
  const { texts } = panel;
  // Only the first piece of evidence is shown. An item without evidence gets no source line.
  const source = item.evidence[0]?.detail;
  return (
    <article
      aria-label={item.name || texts.itemIndex(place)}
      className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3"
    >
      <header className="flex items-start gap-3">
        <IncludeToggle panel={panel} item={item} />
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center gap-1.5">
            <span className="mr-1 font-semibold">{texts.itemIndex(place)}</span>
            <Badges panel={panel} item={item} />
          </div>
          {source && (
            <p title={source} className="mt-1 truncate text-muted text-small">
              Fuente: {source}
            </p>
          )}
        </div>
      </header>
      <ImportItemWarnings item={item} texts={texts} />
      {item.typedPrice !== undefined && <PriceEntry panel={panel} item={item} />}
      <div className={`flex flex-col gap-3 ${isItemSelected(item) ? "" : "opacity-60"}`}>
        <ItemPhotos panel={panel} item={item} />
        <dl className="grid grid-cols-2 gap-3">
          <Field label="Nombre" className="col-span-2 font-medium">
            {item.name || "Sin nombre detectado"}
          </Field>
          <Field label={`Precio ${item.currency || "COP"}`} className="tabular-nums">
            {formatImportPrice(item.price)}
          </Field>
          <Field label="Categoria detectada">{item.category || texts.missingCategory}</Field>
          <Field label="Descripcion" className="col-span-2 whitespace-pre-line">
            {item.description || "Sin descripcion detectada"}
          </Field>
        </dl>
        <Options title={texts.variantsTitle}>
          {item.variants.map(({ id, type, name, price }) => (
            <Option key={id ?? `${type}:${name}`} type={type || "Presentacion"} name={name} price={price} />
          ))}
        </Options>
        <Options title={texts.addonsTitle}>
          {item.addons.map(({ id, name, price }) => (
            <Option key={id ?? name} name={name} price={price} />
          ))}
        </Options>
      </div>
    </article>
  );
});

/** A field for a missing price. Typing one also selects the product, because people who know the price want it. */
function PriceEntry({ panel: { store }, item }: Omit<ReviewItemCardProps, "place">) {
  // Runs on each change of the field and keeps the text beside the amount, so the field shows what
  // was typed and not a converted number. The card shows this field while `typedPrice` is defined,
  // and an emptied field stores an empty string, so the field doesn't vanish during typing.
  const type = (typedPrice: string) => {
    const price = toAmount(typedPrice);
    // A suspected duplicate gets its price but isn't selected, since that would skip the question
    // that `IncludeToggle` raises.
    const isIncluded = price > 0 && !item.duplicateProductId;
    // `selected` is written only when it becomes true. If the amount goes from 5000 back to 0, the
    // patch has no `selected` at all, so this step never clears an earlier choice. Spreading
    // `false` adds no field.
    const fields = { typedPrice, price, ...(isIncluded && { selected: true }) };
    store.setState(({ items }) => ({ items: patchReviewItem(items, item.importId, fields) }));
  };
  return (
    <QuorviNumberField
      label={`Precio de venta en ${item.currency || "COP"}`}
      isMoney
      value={item.typedPrice}
      onChange={({ target }) => type(target.value)}
    />
  );
}

/**
 * A checkbox drawn as a button. It is disabled once the item is marked `mergedIntoInventory`.
 */
function IncludeToggle({ panel: { store, texts }, item }: Omit<ReviewItemCardProps, "place">) {
  // This goes through `isItemSelected` and not through `item.selected`, so that the check mark,
  // the dimmed card and the counts in the other review components follow the same rule.
  const isSelected = isItemSelected(item);
  const toggle = () => {
    // The store seems to have this product, so somebody first decides whether it is another one.
    if (item.duplicateProductId && !isSelected) store.setState({ duplicateId: item.importId });
    else store.setState(({ items }) => ({ items: patchReviewItem(items, item.importId, { selected: !isSelected }) }));
  };
  return (
    <button
      type="button"
      aria-label={texts.includeItemAria(isSelected)}
      disabled={item.mergedIntoInventory}
      onClick={toggle}
      className="-m-2 grid size-11 shrink-0 place-items-center disabled:opacity-40"
    >
      <span
        className={`grid size-6 place-items-center rounded-control border ${isSelected ? "border-ink bg-ink text-app" : "border-muted"}`}
      >
        {isSelected && <Check size={15} strokeWidth={3} aria-hidden />}
      </span>
    </button>
  );
}

/**
 * Puts the confidence first and then a badge for each mark that applies.
 */
function Badges({ panel: { texts }, item }: Omit<ReviewItemCardProps, "place">) {
  // The first part of each pair may be an id, a flag, a length or undefined. It passes through
  // `Boolean` below, because React would print a length of 0 as text. The label is the key, so the
  // labels have to differ.
  const marks: [isShown: unknown, label: string][] = [
    [item.duplicateProductId, "Posible duplicado"],
    [item.mergedIntoInventory, "Fotos combinadas"],
    [item.priceConflicts?.length, "Precio en conflicto"],
    [item.categoryConflicts?.length, "Categoria en conflicto"],
    [item.variantConflicts?.length, texts.variantConflict],
  ];
  return (
    <>
      <QuorviStatusBadge {...confidenceLabel(item.confidence)} />
      {marks.map(([isShown, label]) => Boolean(isShown) && <QuorviStatusBadge key={label} label={label} />)}
    </>
  );
}

function Field({ label, className = "", children }: { label: string; className?: string; children: ReactNode }) {
  return (
    <div className={`min-w-0 ${className}`}>
      <dt className="font-normal text-muted text-small">{label}</dt>
      <dd className="wrap-anywhere">{children}</dd>
    </div>
  );
}

/**
 * Expects a single mapped array as its children, because it reads `length` from them. For an empty
 * array the heading disappears together with the list.
 */
function Options({ title, children }: { title: string; children: ReactNode[] }) {
  if (children.length === 0) return null;
  return (
    <section>
      <h4 className="text-muted text-small">{title}</h4>
      <ul className="divide-y divide-line">{children}</ul>
    </section>
  );
}

/**
 * Used for variants and for add-ons alike. Add-ons pass no `type`, so their rows begin with the
 * name.
 */
function Option({ type, name, price }: { type?: string; name: string; price?: number }) {
  return (
    <li className="flex gap-3 py-1.5">
      {type && <span className="shrink-0 text-muted">{type}</span>}
      <span className="wrap-anywhere min-w-0 flex-1">{name || "Sin nombre"}</span>
      <span className="shrink-0 tabular-nums">{formatImportPrice(price)}</span>
    </li>
  );
}
