/*
 * Lets people choose a PDF or a photo and keeps the chosen file in the store, without reading it
 * here. Each component renders the `input` that its file chooser returns and opens it from a
 * button of its own. Once a file is chosen, its name replaces the label of the large button. The
 * analysis is started elsewhere, from the step that shows these fields.
 */
import { Camera, FileText, Image, type LucideIcon } from "lucide-react";
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { useFileChooser } from "../../../ui/controls/useFileChooser";
import type { CatalogImport } from "../catalogImport";

export function PdfSource({ panel }: { panel: CatalogImport }) {
  const { store, texts } = panel;
  const pdf = useStore(store, (state) => state.pdf);
  const { chooseFile, input } = useFileChooser({
    label: texts.selectPdf,
    accept: "application/pdf,.pdf",
    // The PDF and the photo have separate places in the state, so choosing one doesn't replace the
    // other.
    onChoose: (file) => store.setState({ pdf: file }),
  });
  return (
    <div>
      {input}
      <FileButton icon={FileText} label={pdf?.name || texts.selectPdf} onClick={chooseFile} />
      <p className="mt-1.5 text-muted text-small">Hasta 30 MB y 160 paginas por importacion.</p>
    </div>
  );
}

/**
 * Lists MIME types and file extensions together, since a system may know a file by only one of
 * them.
 */
const PHOTO_TYPES = "image/jpeg,image/png,image/webp,.jpg,.jpeg,.png,.webp";

export function PhotoSource({ panel }: { panel: CatalogImport }) {
  const { store, texts } = panel;
  const photo = useStore(store, (state) => state.photo);
  const onChoose = (file: File) => store.setState({ photo: file });
  const gallery = useFileChooser({ label: texts.selectPhoto, accept: PHOTO_TYPES, onChoose });
  // The same handler serves both choosers, so a new picture replaces the photo from either.
  // `capture` asks a phone for its rear camera, and browsers without support for it show a normal
  // file dialog.
  const camera = useFileChooser({ label: "Tomar foto", accept: PHOTO_TYPES, capture: "environment", onChoose });
  return (
    <div className="flex flex-col gap-1.5">
      {gallery.input}
      {camera.input}
      <FileButton icon={Image} label={photo?.name || texts.selectPhoto} onClick={gallery.chooseFile} />
      <p className="text-muted text-small">
        JPG, PNG o WEBP hasta 18 MB. Quorvi mejora luz y contraste antes de decidir si la imagen es legible.
      </p>
      <QuorviSecondaryButton icon={Camera} onClick={camera.chooseFile} className="mt-2">
        Tomar foto
      </QuorviSecondaryButton>
    </div>
  );
}

interface FileButtonProps {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
}

/**
 * The icon is renamed because JSX treats only capitalized names as components.
 */
function FileButton({ icon: Icon, label, onClick }: FileButtonProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-28 w-full flex-col items-center justify-center gap-2 rounded-card border border-line border-dashed p-4 font-medium hover:border-ink"
    >
      <Icon size={21} strokeWidth={1.8} aria-hidden className="text-muted" />
      <span className="wrap-anywhere">{label}</span>
    </button>
  );
}
