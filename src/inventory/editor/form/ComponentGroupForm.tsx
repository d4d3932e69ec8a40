/*
 * Edits the list of components in a group. The list is part of the product form, while the
 * component being typed is a separate draft in the editor's state. Opening a row or adding a
 * component fills that draft, the dialog edits it, and applying it writes a new list into the
 * form. Removing a row changes the form directly. None of this is stored until the whole form is
 * saved.
 */
import { Pencil, Plus, Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import type { ComponentItem } from "../../../goods/model/productRecord";
import { getComponentItemKey, readComponentStock } from "../../../goods/stock/componentStock";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import { applyComponentDraft, type ComponentItemDraft, openComponentDraft } from "../componentDraft";
import { ComponentItemEditorModal } from "../dialogs/ComponentItemEditorModal";
import type { EditorState, SectionProps } from "../editorState";
import { getPhotoShape } from "../photos/PhotoTile";
import type { PhotoSettings } from "../photos/usePhotoIntake";
import type { ProductEditor } from "../productEditor";
import type { ProductFormTexts } from "./formTexts";

interface ComponentGroupFormProps extends SectionProps, Pick<ProductEditor, "typeComponent"> {
  /**
   * Null means that the dialog is closed. An empty draft is not null, which is how the button for
   * a new component opens the dialog: the reducer lays the given empty fields over a blank draft.
   */
  draft: EditorState["componentItemDraft"];
  /**
   * The aspect ratio shapes the pictures in the rows, and the same settings go on to the
   * component's dialog.
   */
  photoSettings: PhotoSettings;
  /** Begins a product that is made of the group's components. */
  createProduct: () => void;
  texts: ProductFormTexts["componentGroup"];
}

/** Edits a group, which has the components of other products and is never sold itself. */
export function ComponentGroupForm(props: ComponentGroupFormProps) {
  const { form, change, draft, typeComponent, texts, photoSettings, createProduct } = props;
  const { componentItems } = form;
  /** A dialog that opens at the same moment as the one around it would lie beneath it. */
  const [isFormThere, setIsFormThere] = useState(false);
  // Effects run after the first render is in the page, so the dialog comes one render later than
  // the form. This matters when the editor opens with a draft already set, as its open action
  // allows. The empty dependency list makes it run once per mount.
  useEffect(() => setIsFormThere(true), []);
  // Replaces the list in the form with a new one and leaves the draft as it is. Closing the dialog
  // is a separate step, done by passing null to typeComponent.
  const apply = (typed: ComponentItemDraft) => change({ componentItems: applyComponentDraft(componentItems, typed) });
  return (
    <>
      <div className="rounded-card bg-surface-2 p-3">
        <p className="font-medium">{texts.title}</p>
        <p className="text-muted text-small">{texts.description}</p>
      </div>
      {componentItems.length ? (
        <ul className="rounded-card border border-line">
          {componentItems.map((item) => (
            <ComponentRow
              key={getComponentItemKey(item)}
              item={item}
              texts={texts}
              photoShape={getPhotoShape(photoSettings.photoAspectRatio)}
              edit={() => typeComponent(openComponentDraft(item))}
              remove={() => change({ componentItems: componentItems.filter((other) => other !== item) })}
            />
          ))}
        </ul>
      ) : (
        <EmptyPlace text={texts.empty} />
      )}
      <QuorviSecondaryButton icon={Plus} onClick={() => typeComponent({})}>
        Nuevo {texts.component}
      </QuorviSecondaryButton>
      <p className="text-muted text-small">Los cambios de esta lista se confirman con Guardar grupo.</p>
      <QuorviSecondaryButton onClick={createProduct}>{texts.createProduct}</QuorviSecondaryButton>
      {draft && isFormThere && (
        <ComponentItemEditorModal
          texts={texts}
          photoSettings={photoSettings}
          draft={draft}
          type={typeComponent}
          apply={apply}
        />
      )}
    </>
  );
}

interface ComponentRowProps {
  item: ComponentItem;
  texts: ProductFormTexts["componentGroup"];
  photoShape: string;
  /**
   * Copies the component into the draft. The item in the list stays as it was until the draft is
   * applied, so closing the dialog drops the edit.
   */
  edit: () => void;
  /**
   * The parent filters by object identity, not by name or key. Another component with equal
   * contents therefore stays in the list.
   */
  remove: () => void;
}

function ComponentRow({ item, texts, photoShape, edit, remove }: ComponentRowProps) {
  // A component may lack a name. The row then shows an empty title, and the labels of its buttons
  // fall back to the general word for a component.
  const { name = "", image, images } = item;
  const action = "grid size-11 shrink-0 place-items-center rounded-control text-muted";
  return (
    <li className="flex items-center gap-3 border-line border-t p-2 first:border-t-0">
      <InventoryMediaImage product={{ image, images }} className={`w-14 ${photoShape}`} iconSize={24} />
      <div className="min-w-0 flex-1">
        <p className="font-medium">{name}</p>
        <p className="text-muted text-small tabular-nums">
          {texts.stock} {readComponentStock(item)}
        </p>
      </div>
      <button
        type="button"
        title={`Editar ${texts.component}`}
        aria-label={`Editar ${name || texts.component}`}
        onClick={edit}
        className={`${action} hover:text-ink`}
      >
        <Pencil size={18} aria-hidden />
      </button>
      <button
        type="button"
        title={`Eliminar ${texts.component}`}
        aria-label={`Eliminar ${name || texts.component}`}
        onClick={remove}
        className={`${action} hover:text-bad`}
      >
        <Trash2 size={18} aria-hidden />
      </button>
    </li>
  );
}
