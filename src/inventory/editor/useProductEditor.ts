/*
 * Holds the state of the product editor and builds the actions that a screen calls on it. Whether
 * a product is new, existing or recovered, opening it ends in the reducer's "open" action. Saving
 * first checks the form, then stores the product, and then either goes on with the import review
 * or closes the editor. A new product without a code may first wait for an answer about an unsaved
 * one, which is kept apart from the editor's state.
 */
import { useCallback, useReducer, useRef, useState } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findComponentGroupById } from "../../goods/stock/componentStock";
import { closedEditor, reduceEditor } from "./editorState";
import { useImportReview } from "./importReview/useImportReview";
import { createProductCategory, createProductSupplier } from "./inlineCreation";
import { buildProductForm } from "./openEditor";
import type { ProductEditor, ProductEditorInputs } from "./productEditor";
import { blankProductForm, type ProductForm } from "./productForm";
import { findSaveProblem, type SaveProblem } from "./saveChecks";
import { saveProduct } from "./saveProduct";
import { createSupplyGroup } from "./supplyGroup";
import { getUnsavedProductKey, keepUnsavedProduct, readUnsavedProduct, type UnsavedProduct } from "./unsavedProduct";
import { useKeptForm } from "./useKeptForm";

/** The code with which another screen requests a new product without a code. */
const NO_CODE = "__new__";

/** An unsaved product that is offered again before a new one begins. */
interface BegunProduct {
  unsaved: UnsavedProduct;
  /** The fields of the new product, if the unsaved one is discarded. */
  otherwise: Partial<ProductForm>;
}

/** Provides the state of the product editor and its actions. The screen shows the dialogs. */
export function useProductEditor(inputs: ProductEditorInputs): ProductEditor {
  const { inventory, showNotification, restaurantMode } = inputs;
  const [editor, dispatch] = useReducer(reduceEditor, closedEditor);
  const unsavedKey = getUnsavedProductKey(inputs.localPreferenceUid, inputs.storeId);
  const [begun, setBegun] = useState<BegunProduct | null>(null);
  // A ref changes at once, while the state seen by this render stays old until the next one. A
  // second click in between would otherwise start a second save.
  const isSaving = useRef(false);
  const forgetUnsaved = useKeptForm(editor, unsavedKey, inputs.keepImportDraft);
  const keepUnsaved = () => keepUnsavedProduct(unsavedKey, editor.form);
  const importReview = useImportReview({ editor, dispatch, inputs, keepUnsaved });

  // The function always stays the same, so that the form's sections are only drawn again for real changes.
  const change = useCallback((fields: Partial<ProductForm>) => dispatch({ type: "change", fields }), []);
  const openBlank = (fields: Partial<ProductForm>, requestedCode = "") => {
    // The code comes last, so it replaces a barcode in the fields. Without a requested code, the
    // barcode starts empty.
    const form = { ...blankProductForm, ...fields, barcode: requestedCode };
    dispatch({ type: "open", form, opened: null, requestedCode });
  };
  const openNew = (code = NO_CODE, fields: Partial<ProductForm> = {}) => {
    // For example, " 770 " becomes "770", while a code of blanks becomes empty and counts as no
    // code at all.
    const requestedCode = code === NO_CODE ? "" : code.trim();
    const unsaved = requestedCode ? null : readUnsavedProduct(unsavedKey);
    // Nothing is dispatched here, so the editor stays as it is until the person recovers or
    // discards the unsaved product.
    if (unsaved) setBegun({ unsaved, otherwise: fields });
    else openBlank(fields, requestedCode);
  };
  const openProduct = (product: InventoryProduct) => {
    dispatch({ type: "open", form: buildProductForm(product, inputs), opened: product });
  };
  const openComponentGroup = (id: string) => {
    const group = findComponentGroupById(inventory, id);
    const parts = restaurantMode ? "insumos" : "componentes";
    if (group) openProduct(group);
    else showNotification(`El grupo de ${parts} ya no existe.`, "error");
  };

  const askToOpen = (codeOwner: InventoryProduct) => inputs.setConfirmDialog(askForCodeOwner(codeOwner, openProduct));
  // A problem without a code owner leaves the form open, so that it can be corrected. With an
  // owner, the way on depends on whether the form edits an existing product.
  const report = ({ message, codeOwner }: SaveProblem) => {
    if (!codeOwner) return showNotification(message, "error");
    // A new product can be continued later, but the changes to an existing one would be lost.
    if (editor.opened) return askToOpen(codeOwner);
    showNotification(message, "error");
    openProduct(codeOwner);
  };
  const finish = async (product: InventoryProduct) => {
    // These values come from the render in which saving began, so they still describe the form
    // that was saved.
    const { opened, setAside, requestedCode, importDraftKey } = editor;
    // An import draft ends here: the review decides what comes next, and neither the "close"
    // action nor the callback below follows.
    if (importDraftKey) return importReview.openNext();
    if (!opened && !setAside) forgetUnsaved();
    dispatch({ type: "close", groupId: product.id });
    // Reports the product just to a caller that asked for a new one by its code.
    if (!opened && requestedCode) inputs.onExternalProductCreated?.(product);
  };
  const save = async () => {
    if (isSaving.current) return;
    const problem = findSaveProblem({ ...editor, store: inputs });
    if (problem) return report(problem);
    // Set after the checks, so that a refused form can be saved again, and before the first await,
    // so that no other click gets in between.
    isSaving.current = true;
    dispatch({ type: "saving", isSaving: true });
    const product = await saveProduct(editor, inputs, importReview.undo);
    // Without a product the form stays open with its fields, and just its saving state ends.
    if (product) await finish(product);
    else dispatch({ type: "saving", isSaving: false });
    // Lowered after finish has ended, so closing stays blocked while the import review opens its
    // next draft.
    isSaving.current = false;
  };

  // TypeScript remembers the check of a constant inside the async functions below. It wouldn't do
  // so for a property of inputs.
  const { createCategory, createSupplier } = inputs;
  // Null means that nothing was created: the form stays unchanged and the caller gets false.
  const adopt = (fields: Partial<ProductForm> | null) => {
    if (fields) change(fields);
    return fields !== null;
  };
  return {
    editor,
    change,
    typeComponent: (fields) => dispatch({ type: "typeComponent", fields }),
    save,
    // A form that is being saved closes by itself. Closing it here could close the next form instead.
    close: () => !isSaving.current && importReview.close(),
    openNew,
    openProduct,
    askToOpen,
    openComponentGroup,
    createComponentGroup: (fields) => dispatch({ type: "beginComponentGroup", fields }),
    // The name in the body refers to the imported function, not to this method. The form takes the
    // group by its id after that call has finished.
    async createSupplyGroup(group) {
      await createSupplyGroup(group, inputs);
      dispatch({ type: "takeGroup", groupId: group.id });
    },
    createFromGroup(groupId) {
      dispatch({ type: "close" });
      // If an unsaved product is offered first, the group waits in the fields for the case that it
      // is discarded.
      openNew(NO_CODE, { componentStockEnabled: true, componentGroupIds: [groupId] });
    },
    showRecipe: (isRecipeOpen) => dispatch({ type: "showRecipe", isRecipeOpen }),
    createCategory:
      createCategory &&
      (async (name) => adopt(await createProductCategory(name, { create: createCategory, showNotification }))),
    createSupplier:
      createSupplier &&
      (async (name) =>
        adopt(await createProductSupplier(name, editor.opened?.id, { create: createSupplier, showNotification }))),
    importReview,
    recovery: begun && {
      unsaved: begun.unsaved,
      recover() {
        // The time isn't a field of the form, and the component draft has its own place in the
        // editor's state, so both are taken out.
        const { savedAt, componentItemDraft, ...form } = begun.unsaved;
        setBegun(null);
        dispatch({ type: "open", form, opened: null, componentItemDraft });
      },
      discard() {
        forgetUnsaved();
        setBegun(null);
        openBlank(begun.otherwise);
      },
      // The unsaved product isn't forgotten here, so the next new product without a code offers it
      // again.
      close: () => setBegun(null),
    },
  };
}

function askForCodeOwner(codeOwner: InventoryProduct, openProduct: (product: InventoryProduct) => void) {
  const name = codeOwner.name || "otro producto";
  return {
    title: "Código ya registrado",
    msg: `Este código ya pertenece a ${name}. ¿Deseas abrir ese producto para editarlo? Los cambios de este formulario se perderán.`,
    action: () => openProduct(codeOwner),
  };
}
