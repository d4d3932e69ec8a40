import { useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import { capitalizeWords } from "../../../core/rules/text";
import { getComponentItemKey, readComponentStock } from "../../../pos/stock/componentStock";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { PHOTO_LIMITS } from "../../model/photoLimits";
import { listPhotos } from "../../model/productPhotos";
import type { ComponentItem } from "../../model/productRecord";
import { AmountField } from "../form/AmountField";
import type { ProductFormTexts } from "../form/formTexts";
import { PhotoStrip } from "../photos/PhotoStrip";
import type { PhotoSettings } from "../photos/usePhotoIntake";

interface ComponentItemEditorModalProps {
  texts: ProductFormTexts["componentGroup"];
  photoSettings: PhotoSettings;
  /** None for a new one. */
  component?: ComponentItem;
  apply: (component: ComponentItem) => void;
  onClose: () => void;
}

export function ComponentItemEditorModal(props: ComponentItemEditorModalProps) {
  const { texts, photoSettings, component, apply, onClose } = props;
  const [name, setName] = useState(component?.name ?? "");
  const [stock, setStock] = useState(component ? String(readComponentStock(component)) : "");
  const [photos, setPhotos] = useState(() => (component ? listPhotos(component).slice(0, PHOTO_LIMITS.component) : []));
  const [isNameMissing, setIsNameMissing] = useState(false);
  const submit = () => {
    if (!name.trim()) return setIsNameMissing(true);
    apply({
      ...component,
      // Recipes name an older component by its other id, or by its name.
      id: component ? getComponentItemKey(component) : generateShortId(),
      name: capitalizeWords(name).trim(),
      stock: Number(stock),
      image: photos[0] ?? "",
      images: photos,
    });
    onClose();
  };
  return (
    <FormDialog
      title={`${component ? "Editar" : "Nuevo"} ${texts.component}`}
      backLayerId="inventory:component-item-edit"
      backLayerPriority={980}
      maxWidth="sm:max-w-md"
      submitLabel="Aplicar al grupo"
      onSubmit={submit}
      onClose={onClose}
    >
      <p className="text-muted text-small">
        Aplica los datos a la lista y después pulsa Guardar grupo para confirmar todos los cambios.
      </p>
      <PhotoStrip subject="component" photos={photos} changePhotos={setPhotos} settings={photoSettings} />
      <QuorviTextField
        id="component-name"
        label={`Nombre del ${texts.component}`}
        autoFocus={!component}
        autoComplete="off"
        autoCapitalize="words"
        value={name}
        error={isNameMissing && !name.trim() && "Escribe el nombre del componente."}
        onChange={({ target }) => setName(target.value)}
      />
      <AmountField label={texts.componentStock} placeholder="0" value={stock} onType={setStock} />
    </FormDialog>
  );
}
