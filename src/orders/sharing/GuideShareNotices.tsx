/*
 * Shows how far the store's guide task has come: a banner while it is pending, and a notice to
 * copy or send the picture once it is ready. A failed task, or one whose guide no longer belongs
 * to the order, is cleared in an effect and draws nothing. The ready notice copies the picture, or
 * saves it where that fails, and leaves the chat to sendPictureToChat. The task is held outside
 * these components, and closing the notice or sending the picture ends it.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import type { Fields } from "../../core/rules/cloudValues";
import type { CustomerRecord } from "../../customers/customerRecord";
import { getEnvios99GuideNumber } from "../../sales/parcel/envios99Guide";
import type { GuideImage } from "../../shipping/guideImages/guideImage";
import { clearGuideShareTask, useGuideShareTask } from "../../shipping/guideImages/guideShareTasks";
import type { ShippingStore } from "../../shipping/quotes/askCarriers";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { BottomNotice, BottomNotices } from "../../ui/feedback/BottomNotices";
import type { ShowNotification } from "../../ui/feedback/notification";
import { copyImage, isNewestCopy } from "../../ui/images/copyImage";
import { getPayloadBlob } from "../../ui/images/imagePayload";
import type { GuideSharingTexts } from "./guideSharing";
import { PictureShareNotice } from "./PictureShareNotice";
import { sendPictureToChat } from "./sendPictureToChat";

interface GuideShareNoticesProps {
  store: ShippingStore;
  texts: GuideSharingTexts;
  customers: readonly CustomerRecord[];
  /** Finds an order; undefined if the page doesn't list it. */
  findOrder: (orderId: string) => Fields | undefined;
  showNotification: ShowNotification;
}

/** Follows the guide that becomes a picture, until somebody has sent it. */
export function GuideShareNotices({ store, texts, customers, findOrder, showNotification }: GuideShareNoticesProps) {
  const task = useGuideShareTask(store);
  const order = task?.status === "ready" ? findOrder(task.orderId) : undefined;
  // A task for guide 240 is outdated once its order carries 241. An order that the page doesn't
  // list doesn't count as replaced: its task stays, and nothing is drawn until the order is found.
  const isReplaced = order !== undefined && getEnvios99GuideNumber(order) !== task?.guideReference;
  const hasFailed = task?.status === "failed";
  // An effect event sees the latest showNotification and store without being a dependency, so a
  // new function from the parent doesn't tell the same failure again.
  const endTask = useEffectEvent(() => {
    if (hasFailed) showNotification("No se pudo preparar la guía. Puedes volver a intentarlo.", "error");
    clearGuideShareTask(store);
  });
  // Clearing changes a store that components follow, which must not happen while rendering. It
  // also turns the flags back to false, so the next failure runs the effect again.
  useEffect(() => {
    if (hasFailed || isReplaced) endTask();
  }, [hasFailed, isReplaced]);

  if (task?.status === "pending") return <GuideShareLoadingBanner />;
  if (task?.status !== "ready" || !order || isReplaced) return null;
  // The start time as key gives a new task a notice of its own, whose copied state is worked out
  // afresh.
  return (
    <ReadyGuide
      key={task.startedAt}
      order={order}
      customers={customers}
      texts={texts}
      showNotification={showNotification}
      guide={task.guide}
      onClose={() => clearGuideShareTask(store)}
    />
  );
}

/**
 * The banner lets presses through to the page beneath it, since the work goes on without anybody.
 */
function GuideShareLoadingBanner() {
  return (
    <BottomNotices yieldsToForms>
      <BottomNotice
        data-quorvi-guide-share-loading="true"
        sign={<QuorviLoadingSpinner size={24} />}
        title="Preparando guía en segundo plano"
        details="Puedes seguir usando Quorvi mientras se prepara la imagen."
        className="pointer-events-none! pr-4!"
      />
    </BottomNotices>
  );
}

interface ReadyGuideProps {
  order: Fields;
  customers: readonly CustomerRecord[];
  texts: GuideSharingTexts;
  guide: GuideImage;
  showNotification: ShowNotification;
  onClose: () => void;
}

function ReadyGuide({ order, customers, texts, guide, showNotification, onClose }: ReadyGuideProps) {
  // The task's flag tells that the guide was copied at some time; another picture may have
  // replaced it in the clipboard since.
  const [isCopied, setIsCopied] = useState(guide.copied && isNewestCopy(guide));

  /** If nothing can be copied, the picture is saved, so that it can at least be attached. */
  const copyOrSave = async (): Promise<boolean> => {
    // A rejected copy counts the same as a refused one, and both go on to saving.
    if (await copyImage(guide).catch(() => false)) {
      setIsCopied(true);
      return true;
    }
    // If the picture itself fails, this rejects, and the two callers tell it in their own words.
    const image = await guide.image;
    const file = { filename: guide.filename, blob: getPayloadBlob(image), mimeType: image.mimeType };
    const { saved } = await saveBlobFileToDownloads(file);
    if (saved) showNotification(texts.saved, "success");
    else showNotification("No se pudo guardar la guía.", "error");
    // False even when the file was saved: the clipboard doesn't hold the picture, so it can't be
    // pasted into a chat.
    return false;
  };
  const copy = () => copyOrSave().catch(() => showNotification(texts.cantCopy, "error"));
  const send = async () => {
    try {
      // A picture that is already copied needs no preparation. That is what lets a second press
      // open the chat where the first one could only copy.
      const prepareCopy = isCopied ? undefined : copyOrSave;
      // The task ends only after a truthy answer; otherwise the notice stays for another try.
      if (await sendPictureToChat(guide, { order, customers }, showNotification, prepareCopy)) onClose();
    } catch {
      showNotification(texts.cantSend, "error");
    }
  };
  return (
    <BottomNotices yieldsToForms>
      <PictureShareNotice
        order={order}
        customers={customers}
        onClose={onClose}
        title={isCopied ? "Guia copiada al portapapeles" : "Guía lista para compartir"}
        sendLabels={texts.sendLabels}
        onSend={send}
      >
        {!isCopied && (
          <QuorviSecondaryButton onClick={copy} className="flex-1 whitespace-nowrap">
            Copiar imagen
          </QuorviSecondaryButton>
        )}
      </PictureShareNotice>
    </BottomNotices>
  );
}
