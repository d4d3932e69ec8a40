/*
 * Shows which products are hidden somewhere, and edits the availability of one of them. The list
 * puts the id of a chosen product into the shared `windows` record, and the form's product is then
 * looked up by that id. The form copies the product's settings into a local draft when it mounts
 * and changes just that draft. Submitting sends one part of it to `saveProductVisibility`, and the
 * form closes by itself only if the save reports success.
 */
import { ChevronRight } from "lucide-react";
import { useState } from "react";
import { nameOrDefault } from "../../core/rules/text";
import {
  getHiddenChannelsLabel,
  getProductHiddenChannels,
  isProductHiddenInAnyChannel,
  PRODUCT_VISIBILITY_CHANNEL_OPTIONS,
  type VisibilityChannel,
} from "../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { LongList } from "../../ui/longList/LongList";
import { FormDialog } from "../../ui/modal/FormDialog";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { InventoryTexts } from "./inventoryTexts";
import type { OpenWindows } from "./openWindows";
import { saveProductVisibility, type VisibilityShell } from "./saveProductVisibility";

interface VisibilityDialogsProps extends VisibilityShell {
  /** All products except component groups. */
  products: readonly InventoryProduct[];
  canEdit: boolean;
  restaurantMode: boolean;
  windows: OpenWindows;
  show: (change: Partial<OpenWindows>) => void;
}

/**
 * Shows where a product is visible, and the list of products that aren't visible everywhere. One dialog can lie over
 * the other.
 */
export function VisibilityDialogs({ products, canEdit, windows, show, ...dialog }: VisibilityDialogsProps) {
  // The record holds an id and not a product, so each render finds the product's current state. If
  // the product is no longer in the list, the result is undefined and the form disappears.
  const product = windows.visibilityId ? products.find(({ id }) => id === windows.visibilityId) : undefined;
  // The list comes first and the form second, and each closes by resetting its own field. Closing
  // the form therefore returns to the list if that was open.
  return (
    <>
      {windows.areHiddenListed && (
        <HiddenProductsDialog
          texts={dialog.texts}
          products={products}
          onOpenProduct={canEdit ? ({ id }) => show({ visibilityId: id }) : undefined}
          onClose={() => show({ areHiddenListed: false })}
        />
      )}
      {product && <ProductVisibilityDialog {...dialog} product={product} onClose={() => show({ visibilityId: "" })} />}
    </>
  );
}

interface HiddenProductsDialogProps {
  texts: InventoryTexts;
  products: readonly InventoryProduct[];
  /** Undefined for people who may only look. */
  onOpenProduct: ((product: InventoryProduct) => void) | undefined;
  onClose: () => void;
}

/**
 * Without `onOpenProduct` the rows still tell where a product is hidden, but they are disabled and
 * lose their arrow.
 */
function HiddenProductsDialog({ texts, products, onOpenProduct, onClose }: HiddenProductsDialogProps) {
  // Filtered again on each render, so a product made visible everywhere leaves the list when the
  // updated products arrive.
  const hidden = products.filter(isProductHiddenInAnyChannel);
  return (
    <QuorviModal isOpen title={texts.visibility.hiddenTitle} onClose={onClose}>
      {hidden.length > 0 ? (
        <LongList items={hidden} readKey={({ id }) => id} className="max-h-[60dvh] rounded-card border border-line">
          {(product) => (
            <button
              type="button"
              disabled={!onOpenProduct}
              onClick={() => onOpenProduct?.(product)}
              className="flex h-18 w-full items-center gap-2 border-line border-b px-3 text-left enabled:hover:bg-surface-2"
            >
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium">
                  {nameOrDefault(product.name, texts.visibility.unnamed)}
                </span>
                <span className="line-clamp-2 text-muted text-small">{getHiddenChannelsLabel(product)}</span>
              </span>
              {onOpenProduct && <ChevronRight size={18} aria-hidden className="shrink-0 text-muted" />}
            </button>
          )}
        </LongList>
      ) : (
        <EmptyPlace text={texts.visibility.noneHidden} />
      )}
    </QuorviModal>
  );
}

interface ProductVisibilityDialogProps extends VisibilityShell {
  product: InventoryProduct;
  restaurantMode: boolean;
  onClose: () => void;
}

/**
 * The initial values below are read at mounting. A `product` that changes while the form is open
 * doesn't overwrite what the person has entered.
 */
function ProductVisibilityDialog({ product, restaurantMode, onClose, ...shell }: ProductVisibilityDialogProps) {
  const texts = shell.texts.visibility;
  // Outside restaurant mode this stays "hidden", because the control that changes it isn't
  // rendered there.
  const [mode, setMode] = useState<"sold_out" | "hidden">(restaurantMode ? "sold_out" : "hidden");
  // The strict comparison makes a missing value count as not sold out.
  const [restaurantSoldOut, setRestaurantSoldOut] = useState(product.restaurantSoldOut === true);
  // Passed as a function, so the channels are read once at mounting and not on every render.
  const [hiddenChannels, setHiddenChannels] = useState(() => getProductHiddenChannels(product));
  const [isSaving, setIsSaving] = useState(false);

  const save = async () => {
    // Ignores another submit while a save is running, so the same change isn't sent twice.
    if (isSaving) return;
    setIsSaving(true);
    // Just the part on display is saved. Someone who ticks channels, switches to "Agotado" and
    // saves sends `restaurantSoldOut` alone, and the ticked channels are dropped when the form
    // closes.
    const change = mode === "sold_out" ? { restaurantSoldOut } : { hiddenChannels };
    const isSaved = await saveProductVisibility(product, change, shell);
    // Released whatever the result, so that after a failed save the form can be submitted again
    // with its draft intact.
    setIsSaving(false);
    if (isSaved) onClose();
  };
  // A request to close is ignored during a save, so the form and its draft are still there if the
  // save fails.
  return (
    <FormDialog
      title={texts.title}
      submitLabel={isSaving ? "Guardando..." : "Guardar"}
      isSaving={isSaving}
      onSubmit={save}
      onClose={() => !isSaving && onClose()}
    >
      <div>
        <p className="font-medium">{nameOrDefault(product.name, texts.unnamed)}</p>
        <p className="text-muted text-small">{texts.note}</p>
      </div>
      {restaurantMode && (
        <QuorviSegmentedControl
          aria-label="Tipo de disponibilidad"
          value={mode}
          onChange={setMode}
          options={[
            { value: "sold_out", label: "Agotado" },
            { value: "hidden", label: "Ocultar" },
          ]}
        />
      )}
      {mode === "sold_out" ? (
        <QuorviSwitch
          label="Mostrar como agotado"
          description="El producto seguirá visible, pero no podrá agregarse al pedido. Al desactivarlo quedará disponible por encargo aunque no tenga cantidad."
          checked={restaurantSoldOut}
          onChange={({ target }) => setRestaurantSoldOut(target.checked)}
        />
      ) : (
        <ChannelChoice hiddenChannels={hiddenChannels} onChange={setHiddenChannels} />
      )}
    </FormDialog>
  );
}

interface ChannelChoiceProps {
  hiddenChannels: readonly VisibilityChannel[];
  onChange: (hiddenChannels: VisibilityChannel[]) => void;
}

/**
 * Keeps no state: each tick reports a complete new list, and the boxes change when the parent
 * passes it back.
 */
function ChannelChoice({ hiddenChannels, onChange }: ChannelChoiceProps) {
  const all = PRODUCT_VISIBILITY_CHANNEL_OPTIONS.map(({ id }) => id);
  return (
    <div>
      <QuorviCheckbox
        label="Ocultar en todos"
        checked={hiddenChannels.length === all.length}
        onChange={({ target }) => onChange(target.checked ? all : [])}
      />
      <div className="mt-1 border-line border-t pt-1">
        {PRODUCT_VISIBILITY_CHANNEL_OPTIONS.map(({ id, label }) => (
          <QuorviCheckbox
            key={id}
            label={label}
            checked={hiddenChannels.includes(id)}
            onChange={({ target }) => {
              // Removing the channel first means that ticking it can't add it twice, which would
              // upset the comparison of lengths above.
              const others = hiddenChannels.filter((hidden) => hidden !== id);
              // With a and b hidden, ticking c gives a, b, c, and unticking a gives b. Either way
              // the parent gets a new array, so React notices the change.
              onChange(target.checked ? [...others, id] : others);
            }}
          />
        ))}
      </div>
    </div>
  );
}
