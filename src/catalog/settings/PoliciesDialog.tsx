/*
 * Edits the title, look and text of the policies in a fullscreen window. Each control sends a
 * patch with one field through `merge`, and the result comes back as the `policies` prop. The text
 * is the exception: the editor shows a local copy, while the settings get each change as well.
 * Closing only hides the window, since by then there is nothing left to hand over.
 */
import { useState } from "react";
import { richTextFontOptions, richTextFontSizeOptions } from "../../core/rules/richText/fonts";
import { ChoiceSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { TypedTextField } from "../../ui/controls/TypedTextField";
import { ColorPicker } from "../../ui/images/ColorPicker";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { RichTextEditor } from "../../ui/richText/RichTextEditor";
import {
  type CatalogPolicies,
  MAX_POLICIES_CONTENT_LENGTH,
  MAX_POLICIES_TITLE_LENGTH,
  normalizePoliciesTitle,
} from "../catalogPolicies";

interface PoliciesDialogProps {
  /**
   * The current policies, which change with each `merge`. Only `contentHtml` is copied when the
   * window is mounted; later changes to it don't reach the editor, but do reach the length check
   * below it.
   */
  policies: CatalogPolicies;
  /**
   * Takes only the changed fields. `PoliciesSection` normalizes the result, so a value can come
   * back different from the one that was passed.
   */
  merge: (patch: Partial<CatalogPolicies>) => void;
  /**
   * Neither saves nor undoes anything. Both buttons at the bottom and the window itself call it.
   */
  onClose: () => void;
}

/**
 * The option's value is the font's stack, so that is what `fontFamily` stores. The label is only
 * for reading. The list doesn't depend on the store, so it is built once for the module.
 */
const fonts = richTextFontOptions.map(({ stack, label }) => ({ value: stack, label }));

/** The window in which a store writes its policies. Each change is in the settings at once, and saved with them. */
export default function PoliciesDialog({ policies, merge, onClose }: PoliciesDialogProps) {
  // The text is kept here as it was typed. In the settings, addresses in it become links, which would disturb the
  // person who is typing.
  const [content, setContent] = useState(policies.contentHtml);
  // The warning measures the settings' text with its markup and not what a reader sees:
  // "<b>hi</b>" counts as 9 characters, not 2. It only informs, so the person can go on typing and
  // shorten the text later.
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Configurar políticas"
      fullscreen
      backLayerId="admin:catalog:policies"
      backLayerPriority={940}
      bodyClassName="flex flex-col gap-4 [&>section]:mx-auto [&>section]:w-full [&>section]:max-w-4xl"
    >
      <SettingsBlock title="Presentación">
        <TypedTextField
          id="catalog-policies-title"
          label="Título"
          maxLength={MAX_POLICIES_TITLE_LENGTH}
          value={policies.title}
          read={normalizePoliciesTitle}
          onChange={(title) => merge({ title })}
        />
        <div className="grid gap-3 sm:grid-cols-2">
          <ChoiceSetting
            label="Fuente"
            sheetTitle="Fuente de políticas"
            value={policies.fontFamily}
            options={fonts}
            onChange={(fontFamily) => merge({ fontFamily })}
          />
          <ChoiceSetting
            label="Tamaño base"
            sheetTitle="Tamaño de políticas"
            value={policies.fontSize}
            options={richTextFontSizeOptions}
            onChange={(fontSize) => merge({ fontSize })}
          />
        </div>
        <div className="flex flex-wrap gap-3">
          <ColorPicker
            label="Color del texto"
            previewLabel="Color del texto"
            value={policies.textColor}
            onChange={(textColor) => merge({ textColor })}
          />
          <ColorPicker
            label="Color de fondo"
            previewLabel="Color de fondo"
            value={policies.backgroundColor}
            onChange={(backgroundColor) => merge({ backgroundColor })}
          />
        </div>
      </SettingsBlock>
      <SettingsBlock title="Contenido de la página">
        <RichTextEditor
          value={content}
          onChange={(contentHtml) => {
            // Keeps the editor in step with the typing. Without this, its `value` would stay at
            // the text with which the window opened.
            setContent(contentHtml);
            // Hands the same text to the settings, where it is normalized. That version isn't
            // copied back into `content`.
            merge({ contentHtml });
          }}
          typographyTools
          label="Contenido de la página"
        />
        {policies.contentHtml.length > MAX_POLICIES_CONTENT_LENGTH && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad text-small">
            Este texto es demasiado largo: acórtalo para poder publicar el catálogo.
          </p>
        )}
      </SettingsBlock>
      <ModalActions className="mt-auto! px-[max(16px,calc(50%-27rem))]!">
        <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={onClose}>Listo</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
