import type { Routes } from '../routes';

export const orderRoutes: Routes = {
  'GET /app/service-orders/policy': () => ({
    acceptTimeoutHours: 24,
    autoConfirmHours: 72,
    reviewTimeoutDays: 7,
    payTimeoutHours: 24,
    hallTimeoutMinutes: 60,
    homeSelfService: true,
  }),
};
