/** The response time: "42秒", "5分钟", "1.5小时". */
export function formatResponseTime(seconds: number | undefined): string {
  if (seconds === undefined) return '--';
  if (seconds < 60) return `${seconds}秒`;
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return `${minutes}分钟`;
  const hours = seconds / 3600;
  return `${hours.toFixed(hours < 10 ? 1 : 0)}小时`;
}
