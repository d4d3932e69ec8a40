import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

interface NoticeScreenProps {
  /** The notice's icon; without one, the application's own. */
  icon?: LucideIcon;
  title: string;
  text: string;
  /** What a person can do about it. */
  children?: ReactNode;
}

/** Says why the store can't be opened now. */
export function NoticeScreen({ icon: Icon, title, text, children }: NoticeScreenProps) {
  return (
    <main className="mx-auto flex w-full grow max-w-sm flex-col items-center justify-center gap-4 p-4 text-center">
      {Icon ? (
        <span className="grid size-16 place-items-center rounded-sheet bg-surface-2 text-muted">
          <Icon size={28} aria-hidden />
        </span>
      ) : (
        <img src="/pwa-icon-192-v10.png" alt="Quorvi" width={64} height={64} className="rounded-sheet" />
      )}
      <div className="flex flex-col gap-2">
        <h1 className="font-semibold text-title">{title}</h1>
        <p className="text-balance text-muted">{text}</p>
      </div>
      {children && <div className="mt-2 flex w-full flex-col gap-2">{children}</div>}
    </main>
  );
}
