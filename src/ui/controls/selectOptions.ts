import { Children, type CSSProperties, isValidElement, type ReactNode } from "react";
import { toText } from "../../core/rules/text";

export interface SelectOption {
  value: string;
  label: string;
  disabled: boolean;
  description: ReactNode;
  /** Why the option can't be chosen. */
  blockedMessage: string;
  /** The style of its name. A font is shown in itself. */
  style?: CSSProperties;
}

/** An option as callers give it: a text, or any of its fields. */
export type GivenOption =
  | string
  | {
      value?: unknown;
      label?: unknown;
      disabled?: unknown;
      description?: ReactNode;
      blockedMessage?: unknown;
      style?: CSSProperties;
    };

export function normalizeSelectOptions(options: readonly GivenOption[] | undefined): SelectOption[] {
  if (!Array.isArray(options)) return [];
  return options.map((given: GivenOption) => {
    const option = typeof given === "string" ? { value: given } : given;
    return {
      value: toText(option.value),
      label: toText(option.label ?? option.value),
      disabled: Boolean(option.disabled),
      description: option.description ?? "",
      blockedMessage: toText(option.blockedMessage),
      style: option.style,
    };
  });
}

/** Options for text fields with a list of suggestions. */
export function normalizeSuggestionOptions(
  options: readonly GivenOption[] | undefined,
): Pick<SelectOption, "value" | "label">[] {
  return normalizeSelectOptions(options).map(({ value, label }) => ({ value, label }));
}

export function findSelectedOption(options: SelectOption[], value: unknown): SelectOption | undefined {
  return options.find((option) => option.value === toText(value));
}

export function filterSelectOptions(options: SelectOption[], search: string): SelectOption[] {
  const wanted = search.trim().toLocaleLowerCase("es");
  if (!wanted) return options;
  return options.filter(({ label, description }) =>
    `${label} ${readText(description)}`.toLocaleLowerCase("es").includes(wanted),
  );
}

/** The options that stand as elements inside a select, those in groups included. */
export function readOptionChildren(children: ReactNode): GivenOption[] {
  return Children.toArray(children).flatMap((child): GivenOption[] => {
    if (!isValidElement<{ value?: unknown; disabled?: boolean; children?: ReactNode }>(child)) return [];
    const { value, disabled, children: content } = child.props;
    if (child.type !== "option") return readOptionChildren(content);
    return [{ value: toText(value), label: readText(content) || toText(value), disabled }];
  });
}

function readText(node: ReactNode): string {
  if (typeof node === "string" || typeof node === "number") return String(node);
  if (Array.isArray(node)) return node.map(readText).join("");
  return isValidElement<{ children?: ReactNode }>(node) ? readText(node.props.children) : "";
}
