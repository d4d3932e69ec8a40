import { type ChangeEvent, type ReactNode, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { ShowNotification } from "../../ui/feedback/notification";
import { LogoEditorModal, type LogoEditorSource } from "../../ui/images/LogoEditorModal";
import { readLogoFile } from "../../ui/images/readLogoFile";

interface ProfilePhotoInputProps {
  label: string;
  /** The content of the button. */
  children: ReactNode;
  className: string;
  /** Receives the adjusted photo. Returning false keeps the editor open for another try. */
  onChoose: (photo: string) => unknown;
  showNotification: ShowNotification;
}

/** Takes a photo from the device and lets the person adjust it. */
export function ProfilePhotoInput({ label, children, className, onChoose, showNotification }: ProfilePhotoInputProps) {
  const { translate } = useQuorviLanguage();
  const [editor, setEditor] = useState<LogoEditorSource | null>(null);

  const read = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    if (!file) return;
    try {
      setEditor(await readLogoFile(file));
    } catch {
      const message = translate("No se pudo leer la imagen del perfil", "The profile image could not be read");
      showNotification(message, "error");
    }
    // Without this, choosing the same file again would have no effect.
    target.value = "";
  };

  const save = async (photo: string) => {
    if (!photo || (await onChoose(photo)) !== false) setEditor(null);
  };

  return (
    <>
      <label
        className={`cursor-pointer focus-within:outline-2 focus-within:outline-ink focus-within:outline-offset-2 ${className}`}
      >
        {children}
        <input type="file" accept="image/*" aria-label={label} onChange={read} className="sr-only" />
      </label>
      <LogoEditorModal
        editor={editor}
        onCancel={() => setEditor(null)}
        onSave={({ dataUrl }) => save(dataUrl)}
        title={translate("Ajustar foto de perfil", "Adjust profile photo")}
        saveLabel={translate("Usar foto", "Use photo")}
        allowBackgroundControls={false}
        backLayerId="admin:profile-photo-editor"
        backLayerPriority={940}
      />
    </>
  );
}
