import { ChevronLeft } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { nameOrDefault } from "../../../core/rules/text";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { LongList } from "../../../ui/longList/LongList";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import { CUSTOM_ADDON_NAME, getAddonPrice } from "../../model/productAddons";
import { getAddonSignature, listAddonSourceProducts } from "../../model/productEditorHelpers";
import { listPhotos } from "../../model/productPhotos";
import type { InventoryProduct, ProductAddon } from "../../model/productRecord";
import { type AddonTexts, getAddonTexts } from "./addonTexts";

interface AddonImportPickerProps {
  products: readonly InventoryProduct[];
  /** Undefined for a new product. */
  currentProductId: string | undefined;
  existingAddons: readonly ProductAddon[];
  restaurantMode: boolean;
  onImport: (addons: ProductAddon[]) => void;
  onClose: () => void;
}

/** There the products and the extras of one of them take turns; elsewhere they stand side by side. */
const HIDDEN_ON_PHONES = "max-md:hidden";

/** Takes extras over from other products. What was marked stays so while somebody goes from one to the next. */
export function AddonImportPicker(props: AddonImportPickerProps) {
  const { products, currentProductId, existingAddons, restaurantMode, onImport, onClose } = props;
  const texts = getAddonTexts(restaurantMode).copy;
  const searchField = useRef<HTMLInputElement>(null);
  const [query, setQuery] = useState("");
  const [sourceId, setSourceId] = useState("");
  const [marked, setMarked] = useState<ReadonlySet<ProductAddon>>(new Set());
  // As they were when it opened: what was marked must not go when another device changes its product.
  const [sources] = useState(() => listAddonSourceProducts(products, "", { excludeProductId: currentProductId }));
  const found = useMemo(() => listAddonSourceProducts(sources, query), [sources, query]);
  const source = sources.find(({ id }) => id === sourceId);

  const toggle = (addon: ProductAddon) => {
    const next = new Set(marked);
    if (!next.delete(addon)) next.add(addon);
    setMarked(next);
  };
  const submit = () => onImport(sources.flatMap(({ addons = [] }) => addons.filter((addon) => marked.has(addon))));
  return (
    <QuorviModal
      isOpen
      title={texts.title}
      backLayerId="inventory:product-edit:addon-import"
      backLayerLabel={texts.backLayer}
      backLayerPriority={990}
      mobileFull
      allowTouchScroll
      maxWidth="sm:max-w-3xl"
      bodyClassName="flex flex-col gap-3 overflow-hidden sm:h-[70dvh]"
      onClose={onClose}
    >
      <div className={`flex shrink-0 flex-col gap-3 ${source ? HIDDEN_ON_PHONES : ""}`}>
        <SearchInput
          ref={searchField}
          label={texts.search}
          placeholder={texts.search}
          // On a phone its keyboard would cover what there is to choose from.
          autoFocus={matchMedia("(min-width: 768px)").matches}
          value={query}
          onSearch={setQuery}
          boxClassName="shrink-0"
          className={`px-10 ${FIELD_STYLE}`}
        />
        <p className="text-muted text-small">{texts.note}</p>
      </div>
      <div className="flex min-h-0 flex-1 gap-4">
        <section
          aria-label={texts.products}
          className={`flex min-w-0 flex-1 flex-col ${source ? HIDDEN_ON_PHONES : ""}`}
        >
          {found.length > 0 ? (
            <LongList items={found} readKey={({ id }) => id} className="rounded-card border border-line">
              {(product) => (
                <SourceRow
                  product={product}
                  texts={texts}
                  markedCount={product.addons?.filter((addon) => marked.has(addon)).length ?? 0}
                  isChosen={product === source}
                  choose={() => setSourceId(product.id)}
                />
              )}
            </LongList>
          ) : (
            <Notice title={texts.empty} note={texts.emptyNote} />
          )}
        </section>
        <section
          aria-label={texts.addons}
          className={`flex min-h-0 min-w-0 flex-1 flex-col gap-3 overflow-y-auto ${source ? "" : HIDDEN_ON_PHONES}`}
        >
          {source && (
            <QuorviSecondaryButton
              icon={ChevronLeft}
              onClick={() => setSourceId("")}
              className="shrink-0 self-start md:hidden"
            >
              {texts.back}
            </QuorviSecondaryButton>
          )}
          {source ? (
            <SourceAddons source={source} existing={existingAddons} marked={marked} toggle={toggle} texts={texts} />
          ) : (
            <Notice title={texts.noneChosen} note={texts.noneChosenNote} />
          )}
        </section>
      </div>
      <ModalActions>
        <QuorviSecondaryButton onClick={onClose}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton disabled={marked.size === 0} onClick={submit}>
          {marked.size > 0 ? `Añadir ${marked.size}` : "Añadir"}
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

interface SourceRowProps {
  product: InventoryProduct;
  texts: AddonTexts["copy"];
  markedCount: number;
  isChosen: boolean;
  choose: () => void;
}

function SourceRow({ product, texts, markedCount, isChosen, choose }: SourceRowProps) {
  const category = product.categoryName || product.category;
  const addonCount = `${product.addons?.length ?? 0} ${texts.count}`;
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={choose}
      className={`flex h-16 w-full items-center gap-3 border-line border-b px-3 text-left hover:bg-surface-2 ${isChosen ? "bg-surface-2" : ""}`}
    >
      <InventoryMediaImage product={product} className="size-11" iconSize={22} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{nameOrDefault(product.name, texts.unnamed)}</span>
        <span className="block truncate text-muted text-small">
          {[addonCount, category].filter(Boolean).join(" · ")}
        </span>
      </span>
      {markedCount > 0 && (
        <span className="rounded-full bg-ink px-2 text-app text-caption tabular-nums">{markedCount}</span>
      )}
    </button>
  );
}

interface SourceAddonsProps {
  source: InventoryProduct;
  existing: readonly ProductAddon[];
  marked: ReadonlySet<ProductAddon>;
  toggle: (addon: ProductAddon) => void;
  texts: AddonTexts["copy"];
}

function SourceAddons({ source, existing, marked, toggle, texts }: SourceAddonsProps) {
  const existingSignatures = new Set(existing.map(getAddonSignature));
  const markedSignatures = new Set([...marked].map(getAddonSignature));
  return (
    <>
      <div>
        <p className="font-medium">{nameOrDefault(source.name, texts.unnamed)}</p>
        <p className="text-muted text-small">{texts.instruction}</p>
      </div>
      <ul className="rounded-card border border-line">
        {source.addons?.map((addon, place) => {
          const isExisting = existingSignatures.has(getAddonSignature(addon));
          const isElsewhere = !marked.has(addon) && markedSignatures.has(getAddonSignature(addon));
          const price = addon.type === "custom" ? CUSTOM_ADDON_NAME : formatMoney(getAddonPrice(addon));
          const chosenElsewhere = isElsewhere ? texts.chosenElsewhere : price;
          return (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: old extras have no ids, and the list doesn't change here
              key={place}
              className="flex items-center justify-between gap-3 border-line border-t px-3 py-1 first:border-t-0"
            >
              <QuorviCheckbox
                label={addon.name}
                description={isExisting ? "Ya está añadido" : chosenElsewhere}
                checked={marked.has(addon)}
                disabled={isExisting || isElsewhere}
                onChange={() => toggle(addon)}
                className="flex-1"
              />
              {listPhotos(addon).length > 0 && <InventoryMediaImage product={addon} className="size-11" />}
            </li>
          );
        })}
      </ul>
    </>
  );
}

function Notice({ title, note }: { title: string; note: string }) {
  return (
    <div className="m-auto max-w-64 py-8 text-center">
      <p className="font-medium">{title}</p>
      <p className="text-muted text-small">{note}</p>
    </div>
  );
}
