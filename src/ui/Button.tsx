import type { ButtonHTMLAttributes } from "react";

/** The one main action of a screen, in the store's colour. */
export function Button({ className = "", ...attributes }: ButtonHTMLAttributes<HTMLButtonElement>) {
  return (
    <button
      type="button"
      className={`inline-flex h-11 items-center justify-center gap-2 rounded-control bg-brand px-4 font-semibold text-on-brand disabled:opacity-50 ${className}`}
      {...attributes}
    />
  );
}
