import { useState } from "react";
import { generateShortId } from "../../core/rules/codes";
import type { CustomerRecord } from "../customerRecord";
import { type CustomerForm, customerFormats, readCustomerForm } from "./customerForm";

interface CustomerFormSteps<Customer extends CustomerRecord | null> {
  idPrefix: string;
  restaurantMode: boolean;
  /** Called once when the form opens, so that saving doesn't undo what somebody else corrects meanwhile. */
  findCustomer: () => Customer;
  /** Returns false when the form has to stay open. */
  save: (edit: { shown: Customer; typed: CustomerForm; requestId: string }) => Promise<boolean>;
  onClose: () => void;
}

/** The shared behaviour of all forms that correct a customer. */
export function useCustomerForm<Customer extends CustomerRecord | null>({
  idPrefix,
  restaurantMode,
  findCustomer,
  save,
  onClose,
}: CustomerFormSteps<Customer>) {
  const [shown] = useState(findCustomer);
  const [typed, setTyped] = useState(() => readCustomerForm(shown, restaurantMode));
  const [requestId] = useState(generateShortId);
  const [isSaving, setIsSaving] = useState(false);
  return {
    isSaving,
    async submit() {
      if (isSaving) return;
      setIsSaving(true);
      const isDone = await save({ shown, typed, requestId }).finally(() => setIsSaving(false));
      if (isDone) onClose();
    },
    close: () => !isSaving && onClose(),
    fill: (field: keyof CustomerForm) => ({
      id: `${idPrefix}-${field}`,
      value: typed[field],
      autoComplete: "off",
      onChange: ({ target }: { target: { value: string } }) =>
        setTyped({ ...typed, [field]: customerFormats[field]?.(target.value) ?? target.value }),
    }),
  };
}
