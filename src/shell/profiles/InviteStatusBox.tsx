import type { ReactNode } from "react";

interface InviteStatusBoxProps {
  /** Colours of border, ground and text. */
  tone: string;
  title: string;
  text: string;
  children?: ReactNode;
}

export function InviteStatusBox({ tone, title, text, children }: InviteStatusBoxProps) {
  return (
    <div className={`flex flex-col gap-2 rounded-card border p-4 text-center ${tone}`}>
      <p className="font-semibold">{title}</p>
      <p>{text}</p>
      {children}
    </div>
  );
}
