import { getCloudTime } from "../../core/backend/cloudTime";
import { type ChatStore, changeThread, showChatToast } from "../app/chatState";
import { describeFullChat, measureAttachmentRoom } from "../composer/attachments";
import { type AvatarCrop, cropChatAvatar } from "./cropChatAvatar";

interface GroupDraft {
  name: string;
  /** The new photo, or null to keep the old one. */
  photo: AvatarCrop | null;
}

/** Shows the changed group and saves it. Resolves to false without changing anything when the photo can't be used. */
export async function saveGroup(store: ChatStore, threadId: string, { name, photo }: GroupDraft): Promise<boolean> {
  let avatar: string | undefined;
  try {
    avatar = photo ? await cropChatAvatar(photo) : undefined;
  } catch {
    showChatToast(store, "No se pudo cargar la foto del grupo");
    return false;
  }
  const state = store.getState();
  const replaced = state.threads.find(({ id }) => id === threadId)?.avatar ?? "";
  const room = measureAttachmentRoom(state, threadId) + replaced.length;
  if (avatar && avatar.length > room) {
    showChatToast(store, describeFullChat("image", room));
    return false;
  }
  void changeThread(store, threadId, (thread) => ({
    ...thread,
    name: name.trim() || thread.name || "Grupo",
    avatar: avatar ?? thread.avatar,
    updatedAt: getCloudTime(),
  })).then((isStored) => isStored && showChatToast(store, "Grupo actualizado"));
  return true;
}
