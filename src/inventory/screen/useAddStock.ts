/*
 * Holds the state of one intake of stock, from the opened form to the saved units. The form goes
 * to submitAddStock, and its outcome decides what follows: "added" closes the window, "refused"
 * leaves the form open, and anything else is a question to show. The answer returns through
 * submit, which runs the whole check again with it.
 */
import { useRef, useState } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { addIntakeCode } from "../scanning/intakeCodes";
import type { IntakeQuestion } from "../stock/intake/addedStock";
import { type AddStockForm, openAddStockForm } from "../stock/intake/addStockForm";
import { type AddStockShell, submitAddStock } from "../stock/intake/submitAddStock";

/** Keeps the form of units that somebody is taking in, and the question that has to be answered next. */
export function useAddStock(product: InventoryProduct, shell: AddStockShell, onClose: () => void) {
  const [form, setForm] = useState(() => openAddStockForm(product));
  const [question, setQuestion] = useState<IntakeQuestion>();
  const [isSaving, setIsSaving] = useState(false);
  // A ref changes at once, while isSaving only changes with the next render. A second press before
  // that render is therefore stopped here.
  const isRunning = useRef(false);
  const change = (fields: Partial<AddStockForm>) => setForm((latest) => ({ ...latest, ...fields }));

  /** Submits the form. After a question, the same form is submitted again with the answer. */
  const submit = async (answer: Partial<AddStockForm> = {}) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsSaving(true);
    change(answer);
    // The form in this closure doesn't have the answer yet, because change only takes effect in
    // the next render. So the answer is merged in again.
    const outcome = await submitAddStock(product, { ...form, ...answer }, shell);
    isRunning.current = false;
    if (outcome === "added") return onClose();
    setIsSaving(false);
    setQuestion(outcome === "refused" ? undefined : outcome);
    if (outcome === "refused") change({ acceptsUncodedStock: false });
  };
  const takeCode = (code: string, isContinuous: boolean) => {
    // Building on the latest form keeps both codes when two are scanned before a render.
    setForm((latest) => ({ ...latest, ...addIntakeCode(latest, code, isContinuous) }));
    shell.showNotification(isContinuous ? "Código agregado al lote" : "Código listo para agregar stock");
  };
  const closeQuestion = () => {
    setQuestion(undefined);
    if (question === "price") change({ priceMode: "", nextCost: "", nextPrice: "" });
  };
  return { form, change, question, closeQuestion, isSaving, submit, takeCode };
}

export type AddStock = ReturnType<typeof useAddStock>;
