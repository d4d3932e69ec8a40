import { type ComponentType, memo } from "react";
import type { ProductForm } from "../productForm";

/** What a section gets that shows only some fields of the form. */
export interface FieldProps<Fields extends readonly (keyof ProductForm)[]> {
  form: Pick<ProductForm, Fields[number]>;
  change: (fields: Partial<ProductForm>) => void;
}

/**
 * A section that is drawn anew only when one of its fields has changed: a letter in the product's name waits for none of the
 * others. Its props say `FieldProps<typeof FIELDS>`, so that it can't read what it isn't drawn for.
 */
export function drawnFor<Field extends keyof ProductForm, Props extends { form: Pick<ProductForm, Field> }>(
  fields: readonly Field[],
  Section: ComponentType<Props>,
) {
  return memo(Section, ({ form: formBefore, ...before }, { form, ...now }) => {
    return hasSameProps(before, now) && fields.every((field) => formBefore[field] === form[field]);
  });
}

function hasSameProps(before: object, now: object): boolean {
  return Object.entries(now).every(([name, value]) => Reflect.get(before, name) === value);
}
