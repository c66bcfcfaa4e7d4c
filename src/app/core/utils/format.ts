const DECIMALS = { amount: [2, 2], percent: [2, 2], nb_parts: [1, 6] };

/**
 * A figure or a date as the saver's language writes it, or null when there is none. The digits are read as text, so that
 * rounding is exact: 1.005 shows 1,01.
 */
export function format(value: unknown, type: keyof typeof DECIMALS | 'date', lng: string): string | null {
  if (type === 'date') return formatDate(value, lng);
  const digits = /^\s*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)/i.exec(String(value))?.[1];
  if (!digits) return null;
  const [minimumFractionDigits, maximumFractionDigits] = DECIMALS[type];
  // Browsers take decimals as text, which the types don't know yet.
  const exact = digits as unknown as number;
  return new Intl.NumberFormat(lng, { minimumFractionDigits, maximumFractionDigits }).format(exact);
}

/** The back end's date-times are wall times in UTC. */
function formatDate(value: unknown, lng: string): string | null {
  if (!value) return null;
  const date = new Date(value as string);
  if (isNaN(date.getTime())) return '-';
  return new Intl.DateTimeFormat(lng, { timeZone: 'UTC', day: '2-digit', month: '2-digit', year: 'numeric' }).format(
    date,
  );
}
