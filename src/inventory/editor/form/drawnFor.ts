import { type ComponentType, memo } from "react";
import type { ProductForm } from "../productForm";

/** The props of a section that shows only some fields of the form. */
export interface FieldProps<Fields extends readonly (keyof ProductForm)[]> {
  form: Pick<ProductForm, Fields[number]>;
  change: (fields: Partial<ProductForm>) => void;
}

/**
 * Creates a section that is only drawn again when one of its fields has changed, so that typing the product's name
 * doesn't wait for the others. Its props must be `FieldProps<typeof FIELDS>`. Then it can't read a field for which it
 * isn't drawn.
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
