/*
 * Shows a fullscreen editor in which a store's blocks of text and photos are added, ordered,
 * changed and removed. The blocks live in one state held by useCoverEditor, and the toolbar and
 * the cards change it by passing functions from coverEdits to `edit`. An effect in that hook
 * writes each change to the settings' form at once. Closing therefore keeps what was done, and the
 * primary button does nothing more than close. Only the cancel button puts the opened blocks back
 * first. Image blocks also share a single photo editor, whose modal is rendered beside this one.
 */
import { ArrowDown, ArrowUp, ImagePlus, Trash2, Type } from "lucide-react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { RowButton } from "../../../ui/controls/RowButton";
import { LogoEditorModal } from "../../../ui/images/LogoEditorModal";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { RichTextEditor } from "../../../ui/richText/RichTextEditor";
import { useCatalogImageEditor } from "../../settings/useCatalogImageEditor";
import type { CatalogAboutBlock } from "../aboutBlocks";
import { addTextBlock, changeBlock, MOST_BLOCK_IMAGES, moveBlock, removeBlock } from "./coverEdits";
import { ImageBlockEditor } from "./ImageBlockEditor";
import { PhotosInput } from "./PhotosInput";
import { type BlockEditing, type CoverEditing, type CoverSettings, useCoverEditor } from "./useCoverEditor";

/** The editor for the page about a store. */
export default function CoverEditor({ onClose, ...settings }: CoverSettings & { onClose: () => void }) {
  const editing = useCoverEditor(settings);
  // There is one `isReading` for the whole editor, so while photos are read for one block, the
  // inputs for photos are disabled in the toolbar and in every image block. `hasChanges` compares
  // the blocks without their empty texts, so a text that is added and then emptied doesn't count
  // as a change.
  const { cover, isReading, hasChanges } = editing;
  const cancel = () => {
    // The form already contains the edits, so closing alone would keep them. `discard` restores
    // the form but not the editor's own copy, so a later edit would write that copy to the form
    // again. That is why closing follows directly.
    editing.discard();
    onClose();
  };
  const photoEditor = useCatalogImageEditor(settings);
  return (
    <>
      <QuorviModal
        isOpen
        onClose={onClose}
        title="Configurar portada del catalogo"
        fullscreen
        backLayerId="admin:catalog:about-editor"
        backLayerPriority={940}
        bodyClassName="flex flex-col gap-4 [&>section]:mx-auto [&>section]:w-full [&>section]:max-w-4xl"
      >
        <Toolbar {...editing} />
        {cover.length === 0 && (
          <div className="my-auto py-8 text-center">
            <p className="font-semibold">Aun no hay contenido.</p>
            <p className="text-muted">Agrega texto o imagenes para construir tu portada.</p>
          </div>
        )}
        {cover.map((block, index) => (
          <BlockCard
            key={block.id}
            {...editing}
            block={block}
            index={index}
            adjustPhoto={photoEditor.editCatalogAboutBlockImage}
          />
        ))}
        <ModalActions className="mt-auto! px-[max(16px,calc(50%-27rem))]!">
          <QuorviSecondaryButton onClick={cancel}>Cancelar</QuorviSecondaryButton>
          {/* This button is always visible, also right after photos were added. */}
          <QuorviPrimaryButton onClick={onClose} disabled={!hasChanges} loading={isReading}>
            {isReading ? "Leyendo..." : "Guardar cambios"}
          </QuorviPrimaryButton>
        </ModalActions>
      </QuorviModal>
      <LogoEditorModal {...photoEditor.editor} />
    </>
  );
}

/**
 * Adds blocks at the end of the cover. `addTextBlock` is handed over uncalled, because `edit` is a
 * React state setter that calls it with the present blocks. `readPhotos` gets no block id here, so
 * the first readable photo creates a new block and the others join it. Of ten chosen files, only
 * the first eight are read.
 */
function Toolbar({ edit, readPhotos, isReading }: CoverEditing) {
  return (
    <section aria-label="Agregar" className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
      <div className="grid gap-2 sm:grid-cols-2">
        <QuorviSecondaryButton icon={Type} onClick={() => edit(addTextBlock)}>
          Agregar campo de texto
        </QuorviSecondaryButton>
        <PhotosInput
          disabled={isReading}
          onChoose={(files) => readPhotos(files, MOST_BLOCK_IMAGES)}
          className="inline-flex min-h-11 items-center justify-center gap-2 rounded-control px-4 font-semibold"
        >
          <ImagePlus size={18} aria-hidden className="shrink-0" />
          {isReading ? "Leyendo imágenes..." : "Agregar campo de imagen"}
        </PhotosInput>
      </div>
      <p className="text-muted text-small">
        {`Ordena los bloques como quieres que aparezcan en la portada publica de tu catalogo. Cada campo de imagen admite hasta ${MOST_BLOCK_IMAGES} imagenes.`}
      </p>
    </section>
  );
}

/**
 * Frames one block with its title and its buttons for moving and removing. Each edit finds the
 * block by id in the present cover, not by `index`, which serves only for the title and for
 * disabling a move past either end.
 */
function BlockCard({ block, index, ...editing }: BlockEditing & { block: CatalogAboutBlock; index: number }) {
  const { cover, edit } = editing;
  const { id, type } = block;
  // The number is the place among all blocks, not among those of the same type: an image block
  // after one text is "Imagen 2". It changes when blocks are moved.
  const title = `${type === "image" ? "Imagen" : "Texto"} ${index + 1}`;
  return (
    <section aria-label={title} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4 pt-2">
      <header className="flex items-center">
        <h3 className="min-w-0 flex-1 font-semibold">{title}</h3>
        <RowButton
          icon={ArrowUp}
          name="Subir"
          disabled={index === 0}
          onClick={() => edit((present) => moveBlock(present, id, -1))}
        />
        <RowButton
          icon={ArrowDown}
          name="Bajar"
          disabled={index === cover.length - 1}
          onClick={() => edit((present) => moveBlock(present, id, 1))}
        />
        <RowButton icon={Trash2} name="Eliminar" onClick={() => edit((present) => removeBlock(present, id))} />
      </header>
      {block.type === "image" ? (
        <ImageBlockEditor {...editing} block={block} />
      ) : (
        <RichTextEditor
          value={block.content}
          onChange={(content) => edit((present) => changeBlock(present, id, { content }))}
          typographyTools
          label={title}
        />
      )}
    </section>
  );
}
