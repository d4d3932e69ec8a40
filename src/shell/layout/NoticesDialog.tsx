/*
 * Shows the notices that the notices store remembers, newest wording and time included, and lets
 * the user remove one or all of them. The dialog keeps no copy: the buttons change the store, the
 * subscription to `recentNotices` draws the list again, and once it is empty the placeholder takes
 * the place of both the list and the button that clears it.
 */
import { Trash2 } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { getNoticeLook } from "../../ui/feedback/TopBanner";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { forgetAllNotices, forgetNotice, type RecentNotice, useNotices } from "../services/notices";

/** Lists the latest banners. */
export function NoticesDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const { translate } = useQuorviLanguage();
  // Selecting only this list keeps other changes of the notices store, such as a dialog being
  // opened, from redrawing this one.
  const recentNotices = useNotices((notices) => notices.recentNotices);
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={onClose}
      title={translate("Notificaciones", "Notifications")}
      maxWidth="sm:max-w-md"
      zIndex="z-[760]"
    >
      {recentNotices.length ? (
        <div className="flex flex-col gap-3">
          <QuorviSecondaryButton onClick={forgetAllNotices} className="self-end">
            {translate("Limpiar", "Clear")}
          </QuorviSecondaryButton>
          <ul className="flex flex-col divide-y divide-line">
            {recentNotices.map((notice) => (
              <NoticeRow key={notice.id} notice={notice} />
            ))}
          </ul>
        </div>
      ) : (
        <EmptyPlace text={translate("No hay notificaciones recientes.", "There are no recent notifications.")} />
      )}
    </QuorviModal>
  );
}

/**
 * The notice's `id` is both the key of its row and what the delete button hands back to the store,
 * so it has to be unique within the list.
 */
function NoticeRow({ notice: { id, type, msg, createdAt } }: { notice: RecentNotice }) {
  // Every language but "en" gets the Colombian format. The visible time is in the device's own
  // zone, while the `dateTime` attribute keeps the stored value.
  const { translate, language } = useQuorviLanguage();
  // The look comes from the banner's own function, so a type has the same icon and tone in both
  // places.
  const { Icon, tone } = getNoticeLook(type);
  return (
    <li className="flex items-center gap-3 py-2">
      <Icon size={18} aria-hidden className={`shrink-0 ${tone}`} />
      <div className="min-w-0 flex-1">
        <p className="font-semibold">{msg}</p>
        <time dateTime={createdAt} className="text-muted text-small">
          {new Date(createdAt).toLocaleString(language === "en" ? "en-US" : "es-CO")}
        </time>
      </div>
      <button
        type="button"
        aria-label={translate("Eliminar notificación", "Delete notification")}
        onClick={() => forgetNotice(id)}
        className="grid size-11 shrink-0 place-items-center rounded-control text-muted hover:text-ink"
      >
        <Trash2 size={17} aria-hidden />
      </button>
    </li>
  );
}
