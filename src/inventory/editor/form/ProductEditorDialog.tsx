/*
 * Puts the product editor into a dialog whose contents depend on the type of the item in the form.
 * A component group gets its name and its list of components, while a product also gets photos and
 * the full set of sections. The state comes from the editor, and changes return through its
 * functions, so the dialog keeps none of its own.
 */
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { ProductEditor } from "../productEditor";
import { ComponentGroupForm } from "./ComponentGroupForm";
import type { FormStore } from "./formStore";
import { getProductFormTexts } from "./formTexts";
import { ProductSections, type SectionActions } from "./ProductSections";
import { NameSection } from "./sections/NameSection";
import { PhotoSection } from "./sections/PhotoSection";

interface ProductEditorDialogProps
  extends SectionActions,
    Pick<ProductEditor, "editor" | "change" | "typeComponent" | "save" | "close" | "createFromGroup"> {
  store: FormStore;
}

/** Creates or edits a product, a dish or a component group. Nothing is saved before the form is submitted. */
export function ProductEditorDialog(props: ProductEditorDialogProps) {
  // What remains in actions after these names are taken out is passed on to ProductSections. A new
  // prop that is not meant for the sections has to be named here.
  const { editor, change, typeComponent, save, close, createFromGroup, store, ...actions } = props;
  // While a group is being made for a waiting product, opened is null and setAside holds that
  // product. The key below then reads the import key from setAside, so an imported product with
  // key "a" keeps "a" during the detour.
  const { form, opened, setAside, isSaving } = editor;
  const texts = getProductFormTexts(store.restaurantMode);
  const isGroup = form.inventoryItemType === "component_group";
  // The item type is itself the key of the titles, so the texts need an entry for each type.
  const titles = texts[form.inventoryItemType];
  return (
    <FormDialog
      title={opened ? titles.edit : titles.new}
      backLayerId={isGroup ? "inventory:component-group-edit" : "inventory:product-edit"}
      backLayerLabel={titles.backLayer}
      backLayerPriority={900}
      mobileFull
      maxWidth="sm:max-w-xl"
      closeOnBackdrop={false}
      submitLabel={isGroup ? "Guardar grupo" : texts.save}
      isSaving={isSaving}
      onSubmit={save}
      onClose={close}
    >
      {/* Another product can replace this one in the form. The key makes it begin with everything folded. */}
      <div key={opened?.id ?? (setAside ?? editor).importDraftKey} ref={startAtTop} className="contents">
        {!isGroup && <PhotoSection form={form} change={change} opened={opened} settings={store} />}
        <NameSection form={form} change={change} label={texts.name} isNew={!opened} />
        {isGroup ? (
          <ComponentGroupForm
            form={form}
            change={change}
            draft={editor.componentItemDraft}
            typeComponent={typeComponent}
            createProduct={() =>
              opened ? createFromGroup(opened.id) : store.showNotification(texts.componentGroup.notSaved, "error")
            }
            texts={texts.componentGroup}
            photoSettings={store}
          />
        ) : (
          <ProductSections
            {...actions}
            form={form}
            change={change}
            opened={opened}
            texts={texts}
            store={store}
            isRecipeOpen={editor.isRecipeOpen}
          />
        )}
      </div>
    </FormDialog>
  );
}

/**
 * React calls this with the element when it mounts and with null when it goes, so the scroll
 * resets whenever the key changes. It stands outside the component to remain the same function: a
 * new one on each render would be called again and jump to the top while someone types.
 */
function startAtTop(content: HTMLElement | null): void {
  const area = content?.closest("[data-quorvi-modal-scroll-area]");
  if (area) area.scrollTop = 0;
}
