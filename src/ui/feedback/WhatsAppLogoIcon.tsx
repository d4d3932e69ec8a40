/** Decorative: the button or link around it has the name. */
export function WhatsAppLogoIcon({ className = "", size = 18 }: { className?: string; size?: number }) {
  return (
    <img
      src="/icons/whatsapp-round.png"
      alt=""
      aria-hidden
      draggable={false}
      width={size}
      height={size}
      className={`shrink-0 select-none rounded-full ${className}`}
    />
  );
}
