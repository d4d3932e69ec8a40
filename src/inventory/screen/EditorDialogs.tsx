/*
 * Brings together the dialogs around the product editor and draws each one while its part of the
 * state is set. The conditions don't exclude each other, so the question about leaving a review
 * can appear while the form is still open.
 */
import { PhotoFormatPrompt } from "../editor/dialogs/PhotoFormatPrompt";
import type { FormStore } from "../editor/form/formStore";
import { ProductEditorDialog } from "../editor/form/ProductEditorDialog";
import { LeaveReviewDialog } from "../editor/importReview/LeaveReviewDialog";
import type { ProductEditor } from "../editor/productEditor";
import { RecoveryDialog } from "../editor/RecoveryDialog";
import type { ProductCreation } from "./useProductCreation";

interface EditorDialogsProps {
  editor: ProductEditor;
  creation: ProductCreation;
  store: FormStore;
}

/** Shows a product's form, and the questions that are asked before it opens. */
export function EditorDialogs({ editor, creation, store }: EditorDialogsProps) {
  const { restaurantMode } = store;
  // `leaving` and `recovery` are both the sign that a dialog is wanted and the props it gets.
  // Clearing such an object in the editor's state therefore closes its dialog.
  return (
    <>
      {editor.editor.isOpen && <ProductEditorDialog {...editor} store={store} />}
      {editor.importReview.leaving && (
        <LeaveReviewDialog {...editor.importReview.leaving} restaurantMode={restaurantMode} />
      )}
      {editor.recovery && <RecoveryDialog {...editor.recovery} restaurantMode={restaurantMode} />}
      {creation.isFormatAsked && (
        <PhotoFormatPrompt restaurantMode={restaurantMode} choose={creation.chooseFormat} onClose={creation.cancel} />
      )}
    </>
  );
}
