/*
 * Asks what to do with a code that no product has: tie it to an existing product, make a new
 * product with it, or cancel. The question lives in the sale's unknownCodes, and taking the code
 * out of there is what ends it. The dialog holds the chosen product and variant, while
 * ProductChoice holds the search text and reports each pick or change of text to the dialog.
 * Saving goes to associateCodeToProduct, which writes, sells and ends the question itself; when
 * the write fails the question stays open.
 */
import { Check, CircleAlert, Search } from "lucide-react";
import { useRef, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import { findProducts } from "../../goods/model/productListing";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { noteRefusedArticle } from "../cart/refusedArticles";
import { useCartActions } from "../cart/useCartActions";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { associateCodeToProduct, forgetUnknownCode } from "./associateCodeToProduct";

/**
 * Further findings are cut off without a hint; a narrower search brings them up.
 */
const MOST_SHOWN = 5;

/** What to do with an article whose code no product has: find its product, or make one. */
export function UnknownCodeDialog({ code }: { code: string }) {
  const stores = usePosStores();
  const cartActions = useCartActions();
  const productsOnDevice = usePosShell(({ data }) => data.productsOnDevice);
  const [chosen, setChosen] = useState<InventoryProduct>();
  // Empty until a variant is picked. It is handed on as undefined then, so that no empty id
  // reaches the cart.
  const [variantId, setVariantId] = useState("");
  const [isSaving, setIsSaving] = useState(false);
  // Empty for a product without selectable variants: the select is then hidden, and the product
  // alone is enough to save. With variants, saving waits until one is picked.
  const variants = chosen ? getSelectableVariants(chosen) : [];
  const close = () => forgetUnknownCode(stores.sale, code);
  // Closing the modal takes this path too, except during a save. The question ends, but the code
  // is noted as refused, so that it can be named when the sale is charged. The name is empty
  // because no product is known.
  const cancel = () => {
    close();
    noteRefusedArticle(stores.sale, "", code);
  };
  // While the write runs, isSaving blocks closing, cancelling, creating a product and picking
  // another one. The call keeps the product and variant that were chosen when it was clicked.
  const associate = async () => {
    if (!chosen) return;
    setIsSaving(true);
    await associateCodeToProduct(stores, cartActions, code, chosen, variantId || undefined);
    // Reached after a failed write as well, because associateCodeToProduct reports that by a
    // notification and doesn't throw. The buttons then work again for another try.
    setIsSaving(false);
  };
  // A variant's id belongs to one product, so each new choice empties it. Otherwise an "m" picked
  // for a shirt would go along with the next product, and addCodedUnit throws when the product has
  // no such variant.
  const chooseProduct = (product?: InventoryProduct) => {
    setChosen(product);
    setVariantId("");
  };
  // Unlike cancel, this notes no refused article: the code is handed on to the creation of a
  // product.
  const createProduct = () => {
    close();
    stores.shell.getState().actions.onOpenFullProductCreate(code);
  };
  return (
    <QuorviModal
      isOpen
      onClose={() => !isSaving && cancel()}
      title="Producto no encontrado"
      maxWidth="sm:max-w-md"
      bodyClassName="flex flex-col gap-4"
    >
      <p className="flex items-start gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
        <CircleAlert size={18} aria-hidden className="mt-px shrink-0" />
        {productsOnDevice === "whole"
          ? "Producto no existe en inventario, ¿Deseas añadir y vender?"
          : "Este dispositivo aún no tiene todos los productos de la tienda. Puede que este ya exista."}
      </p>
      <p>
        <span className="block text-muted text-small">Código detectado</span>
        <span className="font-mono font-semibold text-input">{code}</span>
      </p>
      <ProductChoice chosenId={chosen?.id} onChoose={chooseProduct} disabled={isSaving} />
      {variants.length > 0 && (
        <QuorviSelect
          ariaLabel="Variable"
          modalTitle="Seleccionar variable"
          placeholder="Seleccionar variable"
          value={variantId}
          options={variants.map((variant) => ({ value: getVariantKey(variant), label: variant.name }))}
          onChange={setVariantId}
          disabled={isSaving}
        />
      )}
      <ModalActions>
        <QuorviSecondaryButton onClick={cancel} disabled={isSaving}>
          Cancelar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton
          onClick={associate}
          disabled={!chosen || (variants.length > 0 && !variantId)}
          loading={isSaving}
        >
          Guardar
        </QuorviPrimaryButton>
        <QuorviSecondaryButton onClick={createProduct} disabled={isSaving} className="col-span-2">
          Crear producto completo
        </QuorviSecondaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

interface ProductChoiceProps {
  /**
   * Undefined while nothing is chosen, and then no row is marked.
   */
  chosenId: string | undefined;
  /** Called without a product when the list changes: otherwise the code could go to a product that nobody sees. */
  onChoose: (product?: InventoryProduct) => void;
  disabled: boolean;
}

/**
 * Keeps only the search text. The choice belongs to the dialog and comes back as chosenId, so the
 * marked row is the one that saving would use.
 */
function ProductChoice({ chosenId, onChoose, disabled }: ProductChoiceProps) {
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const [search, setSearch] = useState("");
  // Lets the button with the magnifier put the caret into the field. The search itself runs with
  // each change of the text and doesn't wait for that button.
  const field = useRef<HTMLInputElement>(null);
  // Items that are no regular products go before the cut, so that they take none of the five
  // places. Of seven findings with two such items five remain; cutting first could leave only
  // three.
  const found = findProducts(inventory, search).filter(isRegularProductItem).slice(0, MOST_SHOWN);
  return (
    <div>
      <label htmlFor="unknown-barcode-product-search" className="font-medium text-small">
        Asociar a producto existente
      </label>
      <div className="relative mt-1.5">
        <input
          ref={field}
          id="unknown-barcode-product-search"
          type="search"
          autoComplete="off"
          placeholder="Buscar producto..."
          value={search}
          onChange={({ target }) => {
            setSearch(target.value);
            // Runs on each change, even if the chosen product would still be listed: it has to be
            // picked again from what is now on screen.
            onChoose();
          }}
          className={`pr-11 [&::-webkit-search-cancel-button]:hidden ${FIELD_STYLE}`}
        />
        <button
          type="button"
          aria-label="Buscar productos"
          onClick={() => field.current?.focus()}
          className="absolute top-0 right-0 grid size-11 place-items-center text-muted hover:text-ink"
        >
          <Search size={18} aria-hidden />
        </button>
      </div>
      <ul className="mt-2 divide-y divide-line">
        {found.map((product) => (
          <li key={product.id}>
            <button
              type="button"
              aria-pressed={product.id === chosenId}
              disabled={disabled}
              onClick={() => onChoose(product)}
              className="flex min-h-11 w-full items-center gap-3 rounded-control px-2 py-2 text-left enabled:hover:bg-surface-2 aria-pressed:font-semibold disabled:text-muted"
            >
              <Check size={18} aria-hidden className={`shrink-0 ${product.id === chosenId ? "" : "invisible"}`} />
              <span className="min-w-0 flex-1">{product.name}</span>
              <span className="tabular-nums">{formatMoney(product.price)}</span>
            </button>
          </li>
        ))}
      </ul>
      {!found.length && <EmptyPlace text="Sin productos para asociar." />}
    </div>
  );
}
