/*
 * Edits one component of a group, with the draft held by the caller and not by the dialog. Each
 * field reports its change through the type function, and the new draft comes back as a prop.
 * Submitting applies the draft to the group's list and then closes the dialog. The group itself
 * still has to be saved afterwards, as the note in the dialog says.
 */
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { ComponentItemDraft } from "../componentDraft";
import { AmountField } from "../form/AmountField";
import { capitalizeTyped } from "../form/capitalizeTyped";
import type { ProductFormTexts } from "../form/formTexts";
import { PhotoStrip } from "../photos/PhotoStrip";
import type { PhotoSettings } from "../photos/usePhotoIntake";
import type { ProductEditor } from "../productEditor";

interface ComponentItemEditorModalProps {
  texts: ProductFormTexts["componentGroup"];
  photoSettings: PhotoSettings;
  draft: ComponentItemDraft;
  /**
   * Gets just the changed fields, so the receiver must keep the others, or null to close the
   * dialog. A photo change sends both image and images, which keeps image equal to the first
   * photo, or empty when there is none.
   */
  type: ProductEditor["typeComponent"];
  apply: (component: ComponentItemDraft) => void;
}

export function ComponentItemEditorModal(props: ComponentItemEditorModalProps) {
  const { texts, photoSettings, draft, type, apply } = props;
  // An empty id means a new component, which changes the title and puts the focus on the name.
  const { id, name, stock, images } = draft;
  // Passes on the draft of this render and then clears it. Closing without submitting only does
  // the second step, so the typed values are dropped.
  const submit = () => {
    apply(draft);
    type(null);
  };
  return (
    <FormDialog
      title={`${id ? "Editar" : "Nuevo"} ${texts.component}`}
      mobileFull
      marks={{ "data-quorvi-component-item-editor": "true" }}
      backLayerId="inventory:component-item-edit"
      backLayerPriority={980}
      maxWidth="sm:max-w-md"
      submitLabel="Aplicar al grupo"
      onSubmit={submit}
      onClose={() => type(null)}
    >
      <p className="text-muted text-small">
        Aplica los datos a la lista y después pulsa Guardar grupo para confirmar todos los cambios.
      </p>
      <PhotoStrip
        subject="component"
        photos={images}
        changePhotos={(photos) => type({ image: photos[0] ?? "", images: photos })}
        settings={photoSettings}
      />
      <QuorviTextField
        id="component-name"
        label={`Nombre del ${texts.component}`}
        autoFocus={!id}
        autoComplete="off"
        autoCapitalize="words"
        value={name}
        fault={!name.trim() && "Escribe el nombre del componente."}
        onChange={(event) => type({ name: capitalizeTyped(event) })}
      />
      <AmountField
        label={texts.componentStock}
        allowDecimal
        isCount
        placeholder="0"
        value={stock}
        onType={(typed) => type({ stock: typed })}
      />
    </FormDialog>
  );
}
