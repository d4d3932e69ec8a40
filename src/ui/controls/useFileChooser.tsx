import { type ChangeEvent, useRef } from "react";

interface FileChooserOptions {
  label: string;
  /** Types and endings, as browsers want them. */
  accept: string;
  /** Phones open the camera on their back. */
  capture?: "environment";
  disabled?: boolean;
  onChoose: (file: File) => void;
}

/** Asks for a file in the browser's own window, from any button or menu. `input` belongs somewhere on the page. */
export function useFileChooser({ label, onChoose, ...settings }: FileChooserOptions) {
  const picker = useRef<HTMLInputElement>(null);
  const take = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = target.files ?? [];
    // Otherwise the same file couldn't be chosen again.
    target.value = "";
    if (file) onChoose(file);
  };
  return {
    chooseFile: () => picker.current?.click(),
    input: <input {...settings} ref={picker} type="file" aria-label={label} hidden onChange={take} />,
  };
}
