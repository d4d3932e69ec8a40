import type { InventoryProduct } from "../../goods/model/productRecord";
import { blankComponentItemDraft, type ComponentItemDraft } from "./componentDraft";
import { blankProductForm, listUsedGroupIds, type ProductForm } from "./productForm";
import { selectComponentGroups } from "./recipe";

interface OpenForm {
  form: ProductForm;
  /** The record as it was when it was opened. Null for a new one. A save says what has changed since. */
  opened: InventoryProduct | null;
  /** The code with which another screen requested a new product. */
  requestedCode: string;
  /** The key of the imported product in the form. Empty for any other product. */
  importDraftKey: string;
}

/** The state of the product editor. */
export interface EditorState extends OpenForm {
  isOpen: boolean;
  isSaving: boolean;
  /** The component in the dialog. Null while the dialog is closed. */
  componentItemDraft: ComponentItemDraft | null;
  /** Whether the dialog is open that says of which components the product is made. */
  isRecipeOpen: boolean;
  /** The form of a product that waits while its components are put into a group. */
  setAside: OpenForm | null;
}

export const closedEditor: EditorState = {
  isOpen: false,
  form: blankProductForm,
  opened: null,
  requestedCode: "",
  importDraftKey: "",
  isSaving: false,
  componentItemDraft: null,
  isRecipeOpen: false,
  setAside: null,
};

export type EditorAction =
  | ({ type: "open"; form: ProductForm; opened: InventoryProduct | null } & Partial<
      Pick<EditorState, "requestedCode" | "importDraftKey" | "componentItemDraft">
    >)
  | { type: "change"; fields: Partial<ProductForm> }
  /** Null closes the component's dialog. */
  | { type: "typeComponent"; fields: Partial<ComponentItemDraft> | null }
  | { type: "showRecipe"; isRecipeOpen: boolean }
  /** Adds a new group to those from which the open product is made. */
  | { type: "takeGroup"; groupId: string }
  | { type: "saving"; isSaving: boolean }
  | { type: "beginComponentGroup"; fields?: Partial<ProductForm> }
  /** `groupId` is the id of the group that was just saved. */
  | { type: "close"; groupId?: string };

export function reduceEditor(state: EditorState, action: EditorAction): EditorState {
  switch (action.type) {
    case "open": {
      const { type, ...opened } = action;
      return { ...closedEditor, ...opened, isOpen: true };
    }
    case "change":
      return { ...state, form: { ...state.form, ...action.fields } };
    case "typeComponent": {
      const draft = state.componentItemDraft ?? blankComponentItemDraft;
      return { ...state, componentItemDraft: action.fields && { ...draft, ...action.fields } };
    }
    case "showRecipe":
      return { ...state, isRecipeOpen: action.isRecipeOpen };
    case "takeGroup":
      return { ...state, form: addGroup(state.form, action.groupId), isRecipeOpen: true };
    case "saving":
      return { ...state, isSaving: action.isSaving };
    case "beginComponentGroup":
      return beginComponentGroup(state, action.fields);
    case "close": {
      const { setAside } = state;
      return setAside ? returnToProduct(setAside, action.groupId) : closedEditor;
    }
  }
}

function beginComponentGroup(
  { isOpen, form, opened, requestedCode, importDraftKey }: EditorState,
  fields: Partial<ProductForm> = {},
): EditorState {
  const isForProduct = isOpen && form.inventoryItemType === "product";
  return {
    ...closedEditor,
    isOpen: true,
    form: { ...blankProductForm, ...fields, inventoryItemType: "component_group" },
    setAside: isForProduct ? { form, opened, requestedCode, importDraftKey } : null,
  };
}

/** Returns to the recipe of the product, in which the group was missing. */
function returnToProduct(setAside: OpenForm, newGroupId: string | undefined): EditorState {
  const form = newGroupId ? addGroup(setAside.form, newGroupId) : setAside.form;
  return { ...closedEditor, ...setAside, form, isOpen: true, isRecipeOpen: true };
}

function addGroup(form: ProductForm, groupId: string): ProductForm {
  const groupIds = listUsedGroupIds(form);
  return groupIds.includes(groupId) ? form : { ...form, ...selectComponentGroups(form, [...groupIds, groupId]) };
}

/** The props that every section of the form gets. */
export interface SectionProps {
  form: ProductForm;
  change: (fields: Partial<ProductForm>) => void;
}
