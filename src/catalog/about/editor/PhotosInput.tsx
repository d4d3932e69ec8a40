import type { ReactNode } from "react";

interface PhotosInputProps {
  onChoose: (files: File[]) => unknown;
  disabled: boolean;
  className: string;
  children: ReactNode;
}

/** A button to choose one or more photos. */
export function PhotosInput({ onChoose, disabled, className, children }: PhotosInputProps) {
  return (
    <label
      className={`cursor-pointer border border-line focus-within:outline-2 focus-within:outline-ink focus-within:outline-offset-2 hover:border-ink has-disabled:cursor-wait has-disabled:opacity-60 ${className}`}
    >
      {children}
      <input
        type="file"
        accept="image/*"
        multiple
        disabled={disabled}
        onChange={({ target }) => {
          const files = [...(target.files ?? [])];
          // Without this, choosing the same files again wouldn't trigger a change.
          target.value = "";
          onChoose(files);
        }}
        className="sr-only"
      />
    </label>
  );
}
