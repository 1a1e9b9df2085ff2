import { expect, test } from 'vitest';
import { readYouthModeStatus, youthModeRuleLines } from './youth_mode_status';

test('restrictions apply only if the backend states them clearly', () => {
  const status = readYouthModeStatus({
    enabled: 'true',
    dailyMinutes: '45',
    resetCooldownHours: 'abc',
    lockReason: 'curfew',
    resetEffectiveTime: '明天',
  });
  expect(status).toMatchObject({
    enabled: false,
    dailyMinutes: 45,
    resetCooldownHours: 24,
    lockReason: 'none',
  });
  expect(status.resetEffectiveTime).toBeUndefined();
  expect(readYouthModeStatus({ lockReason: 'DAILY_LIMIT' }).lockReason).toBe('dailyLimit');
});

test('the rules follow the status, with an additional one for minors', () => {
  const rules = { dailyMinutes: 60, curfewStart: '21:00', curfewEnd: '07:00' };
  expect(youthModeRuleLines(readYouthModeStatus(rules))).toHaveLength(5);
  const forced = youthModeRuleLines(readYouthModeStatus({ ...rules, forced: true }));
  expect(forced[0]).toBe('每天最多使用 60 分钟，21:00–07:00 无法使用');
  expect(forced[5]).toBe('未满 18 周岁不能提现');
  const [first] = youthModeRuleLines(readYouthModeStatus({ ...rules, curfewEnd: '21:00' }));
  expect(first).toBe('每天最多使用 60 分钟');
});
