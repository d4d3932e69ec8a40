/*
 * Provides a dialog in which somebody picks a product on one side and marks things inside it on
 * the other. It keeps only the search text and the chosen product. What is marked belongs to the
 * caller, who draws it through `children` and reports the counts back through `countMarked` and
 * `markedCount`. A click on a row sets the chosen product, which fills the second half and, on
 * phones, hides the first. The submit button works only while something is marked.
 */
import { ChevronLeft } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { nameOrDefault } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { LongList } from "../../../ui/longList/LongList";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";

/**
 * Holds the wording that depends on what is copied and on the kind of business. The labels of the
 * buttons at the foot are fixed in the dialog itself.
 */
export interface SourcePickerTexts {
  title: string;
  backLayer: string;
  search: string;
  note: string;
  /** The headings of the two halves. */
  products: string;
  parts: string;
  /**
   * Label of the button that leads back to the list. It is needed on phones only, as larger
   * screens keep the list in view.
   */
  back: string;
  unnamed: string;
  /**
   * Shown whenever the list has no rows, whether the search found nothing or there were no sources
   * to begin with.
   */
  empty: string;
  emptyNote: string;
  noneChosen: string;
  noneChosenNote: string;
}

interface ProductSourcePickerProps {
  texts: SourcePickerTexts;
  backLayerId: string;
  /** The products from which something can be copied. */
  sources: readonly InventoryProduct[];
  /**
   * Called only if the query holds more than spaces, and given the query untrimmed. Pass the same
   * function on each render, since a new one makes the memo below search again.
   */
  search: (sources: readonly InventoryProduct[], query: string) => readonly InventoryProduct[];
  /** Describes what can be copied from a product, such as "3 fotos". */
  describe: (source: InventoryProduct) => string;
  /**
   * Gives the number on the badge of one row. If products share an item, these numbers can add up
   * to more than `markedCount`.
   */
  countMarked: (source: InventoryProduct) => number;
  /** The number of marked items in all products together. */
  markedCount: number;
  /** A text beside the note. */
  counter?: string;
  /** Shows what can be marked in the chosen product. */
  children: (source: InventoryProduct) => ReactNode;
  /**
   * The dialog doesn't close itself after this call. That is up to the caller.
   */
  submit: () => void;
  onClose: () => void;
}

/** On phones, either the products are shown or what one of them has. On larger screens, both are side by side. */
const HIDDEN_ON_PHONES = "max-md:hidden";

/** Copies something from other products. Marked items stay marked while somebody goes from one product to the next. */
export function ProductSourcePicker(props: ProductSourcePickerProps) {
  const { texts, backLayerId, sources, search, describe, countMarked, markedCount, counter, submit, onClose } = props;
  const [query, setQuery] = useState("");
  // Null means that nothing is chosen: phones then show the list, and larger screens show a notice
  // beside it. The product itself is kept, not its place in the list, so it stays open when a new
  // search no longer finds it.
  const [source, setSource] = useState<InventoryProduct | null>(null);
  // A blank query gives back the sources as they are, in their own order. The memo spares a new
  // search when only the chosen product or the marks change.
  const found = useMemo(() => (query.trim() ? search(sources, query) : sources), [search, sources, query]);
  return (
    <QuorviModal
      isOpen
      title={texts.title}
      backLayerId={backLayerId}
      backLayerLabel={texts.backLayer}
      backLayerPriority={990}
      mobileFull
      allowTouchScroll
      maxWidth="sm:max-w-3xl"
      bodyClassName="flex flex-col gap-3 sm:h-[70dvh]"
      onClose={onClose}
    >
      <div className={`flex shrink-0 flex-col gap-3 ${source ? HIDDEN_ON_PHONES : ""}`}>
        <SearchInput
          label={texts.search}
          placeholder={texts.search}
          // On a phone, the keyboard would cover what there is to choose from.
          autoFocus={matchMedia("(min-width: 768px)").matches}
          value={query}
          onSearch={setQuery}
          boxClassName="shrink-0"
        />
        <p className="flex justify-between gap-3 text-muted text-small">
          {texts.note}
          <span className="tabular-nums">{counter}</span>
        </p>
      </div>
      <div className="flex min-h-32 flex-1 gap-4">
        <section
          aria-label={texts.products}
          className={`flex min-w-0 flex-1 flex-col ${source ? HIDDEN_ON_PHONES : ""}`}
        >
          {found.length > 0 ? (
            <LongList items={found} readKey={({ id }) => id} className="rounded-card border border-line">
              {(product) => (
                <SourceRow
                  product={product}
                  name={nameOrDefault(product.name, texts.unnamed)}
                  description={describe(product)}
                  markedCount={countMarked(product)}
                  isChosen={product.id === source?.id}
                  choose={() => setSource(product)}
                />
              )}
            </LongList>
          ) : (
            <Notice title={texts.empty} note={texts.emptyNote} />
          )}
        </section>
        <section
          aria-label={texts.parts}
          className={`flex min-h-0 min-w-0 flex-1 flex-col gap-3 overflow-y-auto ${source ? "" : HIDDEN_ON_PHONES}`}
        >
          {source ? (
            <>
              <QuorviSecondaryButton
                icon={ChevronLeft}
                onClick={() => setSource(null)}
                className="shrink-0 self-start md:hidden"
              >
                {texts.back}
              </QuorviSecondaryButton>
              {props.children(source)}
            </>
          ) : (
            <Notice title={texts.noneChosen} note={texts.noneChosenNote} />
          )}
        </section>
      </div>
      <ModalActions>
        <QuorviSecondaryButton onClick={onClose}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton disabled={markedCount === 0} onClick={submit}>
          {markedCount > 0 ? `Añadir ${markedCount}` : "Añadir"}
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

interface SourceRowProps {
  product: InventoryProduct;
  name: string;
  description: string;
  markedCount: number;
  isChosen: boolean;
  choose: () => void;
}

/**
 * Clicking a chosen row chooses the same product again and doesn't clear the choice. The badge
 * shows which products hold marked items even while another one is open.
 */
function SourceRow({ product, name, description, markedCount, isChosen, choose }: SourceRowProps) {
  // An empty `categoryName` falls back to `category`. If both are empty, the separator goes too:
  // "3 fotos · Bebidas" becomes just "3 fotos".
  const category = product.categoryName || product.category;
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={choose}
      className={`flex h-16 w-full items-center gap-3 border-line border-b px-3 text-left hover:bg-surface-2 ${isChosen ? "bg-surface-2" : ""}`}
    >
      <InventoryMediaImage product={product} className="size-11" iconSize={22} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{name}</span>
        <span className="block truncate text-muted text-small">
          {[description, category].filter(Boolean).join(" · ")}
        </span>
      </span>
      {markedCount > 0 && (
        <span className="rounded-full bg-ink px-2 text-app text-caption tabular-nums">{markedCount}</span>
      )}
    </button>
  );
}

/**
 * Fills either half when it has nothing to show: the list without results, or the parts before a
 * product is chosen.
 */
function Notice({ title, note }: { title: string; note: string }) {
  return (
    <div className="m-auto max-w-64 py-8 text-center">
      <p className="font-medium">{title}</p>
      <p className="text-muted text-small">{note}</p>
    </div>
  );
}
