/*
 * Lets a person rename a group and choose, move and scale a new photo for it. Everything typed or
 * chosen stays in the form's own state until it is submitted; then the name and the crop go to
 * `saveGroup` together, and the form closes only if that resolves to a truthy value. The crop is a
 * single object that the preview reads and the sliders replace.
 */
import { ImagePlus } from "lucide-react";
import { useState } from "react";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { useFileChooser } from "../../ui/controls/useFileChooser";
import { ImageSlider } from "../../ui/images/ImageSlider";
import { showChatToast, useChatStore } from "../app/chatState";
import type { ChatThread } from "../records/chatThread";
import { ChatAvatar } from "../threads/ChatAvatar";
import { type AvatarCrop, readAvatarPhoto } from "./cropChatAvatar";
import { GroupPhotoPreview } from "./GroupPhotoPreview";
import { saveGroup } from "./saveGroup";

interface GroupFormProps {
  thread: ChatThread;
  onClose: () => void;
}

/** Edits a group's name and photo. */
export function GroupForm({ thread, onClose }: GroupFormProps) {
  const store = useChatStore();
  // The conversation's name is read only on mounting. A group without a name starts as "Grupo",
  // which is also what gets submitted if nobody changes it.
  const [name, setName] = useState(thread.name || "Grupo");
  // Null means that no new photo was chosen: the current avatar is shown, there are no sliders,
  // and `saveGroup` receives null.
  const [photo, setPhoto] = useState<AvatarCrop | null>(null);
  const [isSaving, setIsSaving] = useState(false);
  const { chooseFile, input } = useFileChooser({
    label: "Foto del grupo",
    accept: "image/*",
    // Each new photo starts unscaled and centred, whatever the sliders said about the one before.
    // If reading fails, a photo chosen earlier stays as it was.
    onChoose: (file) =>
      readAvatarPhoto(file).then(
        (src) => setPhoto({ src, scale: 1, offsetX: 0, offsetY: 0 }),
        () => showChatToast(store, "No se pudo cargar la foto del grupo"),
      ),
  });
  const save = async () => {
    setIsSaving(true);
    // When the result is false the form stays open with its input, so the person can try again.
    const isTaken = await saveGroup(store, thread.id, { name, photo });
    setIsSaving(false);
    if (isTaken) onClose();
  };
  return (
    <CheckedForm onSubmit={save} className="flex flex-col gap-4">
      <QuorviTextField label="Nombre del grupo" value={name} onChange={({ target }) => setName(target.value)} />
      <div className="flex items-center gap-4">
        {photo ? (
          <GroupPhotoPreview photo={photo} />
        ) : (
          <ChatAvatar name={thread.name} picture={thread.avatar} isGroup className="size-24" />
        )}
        <div>
          <p className="mb-1.5 font-medium text-small">Foto del grupo</p>
          <QuorviSecondaryButton icon={ImagePlus} onClick={chooseFile}>
            Subir foto
          </QuorviSecondaryButton>
          {input}
        </div>
      </div>
      {photo && <CropSliders photo={photo} onChange={setPhoto} />}
      <div className="grid grid-cols-2 gap-2">
        <QuorviSecondaryButton onClick={onClose} disabled={isSaving}>
          Cancelar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton type="submit" loading={isSaving}>
          Guardar
        </QuorviPrimaryButton>
      </div>
    </CheckedForm>
  );
}

/**
 * The offsets count in pixels of the finished picture, not of the preview, which divides them by
 * 6: at the limit of 160 the previewed photo moves by about 27 pixels.
 */
const MOST_MOVED_PX = 160;

/**
 * Each `field` names the number in the crop that its slider changes, and `as const` keeps these
 * names exact enough to index an `AvatarCrop`. At a zoom of 1 the preview fits the photo's shorter
 * side to the circle, so zooming alone can't leave a gap.
 */
const sliders = [
  { title: "Zoom", label: "zoom", field: "scale", min: 1, max: 2.5, step: 0.05 },
  { title: "X", label: "x", field: "offsetX", min: -MOST_MOVED_PX, max: MOST_MOVED_PX, step: 1 },
  { title: "Y", label: "y", field: "offsetY", min: -MOST_MOVED_PX, max: MOST_MOVED_PX, step: 1 },
] as const;

/**
 * Each change hands over a copy of the crop with one number replaced, so the photo and the other
 * two settings are kept.
 */
function CropSliders({ photo, onChange }: { photo: AvatarCrop; onChange: (photo: AvatarCrop) => void }) {
  return sliders.map(({ field, ...slider }) => (
    <ImageSlider
      key={field}
      {...slider}
      value={photo[field]}
      onChange={(value) => onChange({ ...photo, [field]: value })}
    />
  ));
}
