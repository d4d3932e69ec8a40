/*
 * Manages the add-ons of the product form: creating, editing, copying, sorting, removing and
 * photographing them. The form holds the list, and each action builds a new array and passes it to
 * the form's change function. Local state only tells which inner dialog is open. Rows know an
 * add-on by its key, so the handlers turn a key back into the add-on before they use it.
 */
import { Copy, Plus } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { CUSTOM_ADDON_NAME, getAddonKey, getAddonPrice } from "../../../goods/model/productAddons";
import { listPhotos } from "../../../goods/model/productPhotos";
import type { InventoryProduct, ProductAddon } from "../../../goods/model/productRecord";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { type AddonDraft, applyAddonDraft, emptyAddonDraft, openAddonDraft } from "../addonDraft";
import { copyAddons } from "../copyFromProduct";
import type { SectionProps } from "../editorState";
import type { FormStore } from "../form/formStore";
import { getPhotoShape } from "../photos/PhotoTile";
import { AddonEditor } from "./AddonEditor";
import { AddonImportPicker } from "./AddonImportPicker";
import { getAddonTexts } from "./addonTexts";
import { type ListedPart, PartList } from "./PartList";
import { PartListDialog } from "./PartListDialog";
import { ProductPhotoStripDialog } from "./ProductPhotoStripDialog";
import { sortByIds } from "./VariantListDialog";

/**
 * The form and its change function come from SectionProps. The list isn't copied here, so every
 * change shows in the form at once and closing this dialog undoes nothing.
 */
interface AddonListDialogProps extends SectionProps {
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
  store: FormStore;
  onClose: () => void;
}

/** Lists what a customer can add to the product. Changes go into the form, and are saved with the product. */
export function AddonListDialog({ form, change, opened, store, onClose }: AddonListDialogProps) {
  const { restaurantMode, inventory, showNotification } = store;
  const texts = getAddonTexts(restaurantMode);
  const { addons } = form;
  // Null while the editor is closed. The editor copies this draft when it mounts, so what is typed
  // there doesn't show up here until it's applied.
  const [draft, setDraft] = useState<AddonDraft | null>(null);
  const [isCopying, setIsCopying] = useState(false);
  // Empty while the photo dialog is closed. The key is kept and not the add-on, because each photo
  // change replaces the add-on with a new object.
  const [photographedId, setPhotographedId] = useState("");
  // Looked up again on every render, so the photo dialog gets the newest version. If no add-on has
  // the key, this is undefined and the dialog isn't shown. The object comes from the current list,
  // which lets the photo change below find its add-on by identity.
  const photographed = addons.find((addon) => getAddonKey(addon) === photographedId);

  const edit = (id: string) => {
    const addon = addons.find((each) => getAddonKey(each) === id);
    // A key that is no longer in the list opens nothing.
    if (addon) setDraft(openAddonDraft(addon));
  };
  // Serves new and edited add-ons alike, since applyAddonDraft gets the whole list together with
  // the draft. Clearing the draft then unmounts the editor, so the next one starts from its own
  // values.
  const apply = (typed: AddonDraft) => {
    change({ addons: applyAddonDraft(addons, typed) });
    setDraft(null);
  };
  // Merges the chosen add-ons into the current list. The count of those really added decides what
  // happens next, not the count of those chosen.
  const copy = (chosen: readonly ProductAddon[]) => {
    const copied = copyAddons(addons, chosen);
    // Nothing was added, so the form isn't touched and the picker stays open for another choice.
    if (copied.addedCount === 0) return showNotification(texts.copy.nothingNew, "info");
    change({ addons: copied.addons });
    setIsCopying(false);
    showNotification(`${copied.addedCount} ${texts.copy.done}`);
  };
  return (
    <PartListDialog
      title={texts.list.title}
      backLayerId="inventory:product-edit:addons"
      backLayerLabel={texts.list.backLayer}
      note={texts.list.note}
      onClose={onClose}
    >
      <QuorviSwitch
        label="Permitir escoger varios"
        description={texts.list.severalNote}
        aria-label={texts.list.several}
        checked={form.allowMultipleAddons}
        onChange={({ target }) => change({ allowMultipleAddons: target.checked })}
      />
      <div className="flex flex-wrap gap-2">
        <QuorviSecondaryButton icon={Plus} onClick={() => setDraft(emptyAddonDraft)} className="flex-auto">
          {texts.list.create}
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Copy} onClick={() => setIsCopying(true)} className="flex-auto">
          {texts.list.copy}
        </QuorviSecondaryButton>
      </div>
      {addons.length > 0 && (
        <PartList
          listId="inventory-addons-list"
          parts={addons.map(describeAddon)}
          texts={texts.row}
          product={opened ?? undefined}
          photoShape={getPhotoShape(store.photoAspectRatio)}
          arrange={(ids) => change({ addons: sortByIds(addons, getAddonKey, ids) })}
          edit={edit}
          showPhotos={setPhotographedId}
          remove={(id) => change({ addons: addons.filter((addon) => getAddonKey(addon) !== id) })}
        />
      )}
      <QuorviPrimaryButton onClick={onClose} className="mt-auto shrink-0">
        Volver al producto
      </QuorviPrimaryButton>
      {draft && (
        <AddonEditor initial={draft} opened={opened} store={store} apply={apply} onClose={() => setDraft(null)} />
      )}
      {isCopying && (
        <AddonImportPicker
          products={inventory}
          currentProductId={opened?.id}
          existingAddons={addons}
          restaurantMode={restaurantMode}
          onImport={copy}
          onClose={() => setIsCopying(false)}
        />
      )}
      {photographed && (
        <ProductPhotoStripDialog
          kind="addon"
          part={photographed}
          product={opened ?? undefined}
          change={(photos) =>
            change({ addons: addons.map((each) => (each === photographed ? { ...each, ...photos } : each)) })
          }
          settings={store}
          onClose={() => setPhotographedId("")}
        />
      )}
    </PartListDialog>
  );
}

/**
 * Builds the row for PartList. The id must come from getAddonKey, because editing, sorting,
 * removing and photographing all search the list by that key. An add-on without photos gets an
 * undefined photo, and a custom one shows its label where others show a price.
 */
function describeAddon(addon: ProductAddon): ListedPart {
  return {
    id: getAddonKey(addon),
    name: addon.name,
    title: addon.name,
    detail: addon.type === "custom" ? CUSTOM_ADDON_NAME : formatMoney(getAddonPrice(addon)),
    photo: listPhotos(addon)[0],
  };
}
