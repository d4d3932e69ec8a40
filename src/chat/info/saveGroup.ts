import { getCloudTime } from "../../core/backend/cloudTime";
import { type ChatStore, changeThread, showChatToast } from "../app/chatState";
import { describeFullChat, measureAttachmentRoom } from "../composer/attachments";
import { type AvatarCrop, cropChatAvatar } from "./cropChatAvatar";

interface GroupDraft {
  name: string;
  /** Only a new one. */
  photo: AvatarCrop | null;
}

/** Shows a group as it was changed, and stores it. False when its photo can't be used: then nothing changes. */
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
