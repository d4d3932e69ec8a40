import { generateShortId } from "../../core/rules/codes";
import {
  type CustomerFormConfig,
  type CustomerFormField,
  createCustomFormField,
  isChoice,
  serializePublicCustomerFormConfig,
} from "../../customers/customerFormConfig";
import { moveToTarget } from "../../ui/gestures/moveToTarget";

/** The buyers' form while somebody changes it: its fields stand in the order in which they will be asked. */
export interface CustomerFormDraft extends Omit<CustomerFormConfig, "fields"> {
  fields: DraftField[];
}

export interface DraftField extends Omit<CustomerFormField, "options"> {
  options: DraftOption[];
}

export interface DraftOption {
  /** Keeps its row on the screen while the order changes. */
  id: string;
  text: string;
}

export function openCustomerFormDraft({ fields, ...form }: CustomerFormConfig): CustomerFormDraft {
  return {
    ...form,
    fields: fields.map((field) => keepWritable({ ...field, options: field.options.map(createOption) })),
  };
}

/** As it is stored. */
export function closeCustomerFormDraft({ fields, ...form }: CustomerFormDraft): CustomerFormConfig {
  const inOrder = fields.map((field, order) => ({ ...field, order, options: field.options.map(({ text }) => text) }));
  return serializePublicCustomerFormConfig({ ...form, fields: inOrder });
}

export function updateCustomerFormField(
  draft: CustomerFormDraft,
  fieldId: string,
  patch: Partial<DraftField>,
): CustomerFormDraft {
  const fields = draft.fields.map((field) => (field.id === fieldId ? keepWritable({ ...field, ...patch }) : field));
  return { ...draft, fields };
}

/** Where buyers choose, there is always a row to write an option in. */
function keepWritable(field: DraftField): DraftField {
  return isChoice(field) && field.options.length === 0 ? { ...field, options: [createOption()] } : field;
}

export function addCustomerFormField(draft: CustomerFormDraft): CustomerFormDraft {
  const field = { ...createCustomFormField(draft.fields.length), options: [] };
  return { ...draft, fields: [...draft.fields, field] };
}

export function removeCustomerFormField(draft: CustomerFormDraft, fieldId: string): CustomerFormDraft {
  return { ...draft, fields: draft.fields.filter(({ id, removable }) => id !== fieldId || !removable) };
}

/** It takes the place of the one onto which it was dragged. */
export function moveCustomerFormField(draft: CustomerFormDraft, fieldId: string, targetId: string): CustomerFormDraft {
  return { ...draft, fields: moveRow(draft.fields, fieldId, targetId) };
}

/** Nothing changes for a row of another list. */
export function moveRow<Row extends { id: string }>(rows: readonly Row[], id: string, targetId: string): Row[] {
  const ids = rows.map((row) => row.id);
  return moveToTarget(ids, id, targetId).flatMap((movedId) => rows[ids.indexOf(movedId)] ?? []);
}

function createOption(text = ""): DraftOption {
  return { id: generateShortId(), text };
}

/** An empty one right below, to go on writing. */
export function insertFormOption(options: readonly DraftOption[], optionId: string): DraftOption[] {
  return options.flatMap((option) => (option.id === optionId ? [option, createOption()] : option));
}

/** "  color de la  camisa" becomes " Color de la camisa": somebody may still be writing. */
export function tidyFormLabel(label: string): string {
  return label.replace(/\s{2,}/g, " ").replace(/\S/u, (first) => first.toLocaleUpperCase("es-CO"));
}
