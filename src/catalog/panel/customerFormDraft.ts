import { generateShortId } from "../../core/rules/codes";
import {
  type CustomerFormConfig,
  type CustomerFormField,
  createCustomFormField,
  isChoice,
  serializePublicCustomerFormConfig,
} from "../../customers/customerFormConfig";
import { moveToTarget } from "../../ui/gestures/moveToTarget";

/** The buyers' form while it is being edited. Its fields are in the order in which buyers see them. */
export interface CustomerFormDraft extends Omit<CustomerFormConfig, "fields"> {
  fields: DraftField[];
}

export interface DraftField extends Omit<CustomerFormField, "options"> {
  options: DraftOption[];
}

export interface DraftOption {
  /** Identifies the row on the screen while the order changes. */
  id: string;
  text: string;
}

export function openCustomerFormDraft({ fields, ...form }: CustomerFormConfig): CustomerFormDraft {
  return {
    ...form,
    fields: fields.map((field) => keepWritable({ ...field, options: field.options.map(createOption) })),
  };
}

/** Converts the draft to the form that is stored. */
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

/** Makes sure that a field with choices has at least one row to write an option. */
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

/** Moves a field to the place of the one onto which it was dragged. */
export function moveCustomerFormField(draft: CustomerFormDraft, fieldId: string, targetId: string): CustomerFormDraft {
  return { ...draft, fields: moveRow(draft.fields, fieldId, targetId) };
}

/** Moves a row. Nothing changes if the target belongs to another list. */
export function moveRow<Row extends { id: string }>(rows: readonly Row[], id: string, targetId: string): Row[] {
  const ids = rows.map((row) => row.id);
  return moveToTarget(ids, id, targetId).flatMap((movedId) => rows[ids.indexOf(movedId)] ?? []);
}

function createOption(text = ""): DraftOption {
  return { id: generateShortId(), text };
}

/** Inserts an empty option right below the given one. */
export function insertFormOption(options: readonly DraftOption[], optionId: string): DraftOption[] {
  return options.flatMap((option) => (option.id === optionId ? [option, createOption()] : option));
}

/**
 * Tidies a name, such as "  color de la  camisa" to " Color de la camisa". Spaces at the ends stay, because somebody
 * may still be typing.
 */
export function tidyFormLabel(label: string): string {
  return label.replace(/\s{2,}/g, " ").replace(/\S/u, (first) => first.toLocaleUpperCase("es-CO"));
}
