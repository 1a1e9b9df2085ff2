import { namePages, page } from '@/ui_kit/navigation';

/**
 * All pages of the app, with their parameters and results. `push(pages.wallet)` opens a page from anywhere.
 * Sheets and dialogs are defined next to their component.
 */
export const pages = namePages({
  // Start-up and main shell
  startupFailure: page(() => import('../start/startup_failure_page').then((m) => m.StartupFailurePage)),
  privacyConsent: page(() => import('../start/privacy_consent_page').then((m) => m.PrivacyConsentPage)),
  mainShell: page(() => import('../main_shell/main_shell').then((m) => m.MainShell)),

  // Login and account
  login: page(() => import('@/auth/login/login_page').then((m) => m.LoginPage)),
  accountSecurity: page(() =>
    import('@/settings/security/account_security_page').then((m) => m.AccountSecurityPage),
  ),
  fundPassword: page(() => import('@/settings/security/fund_password_page').then((m) => m.FundPasswordPage)),
  loginPassword: page(() =>
    import('@/settings/security/login_password_page').then((m) => m.LoginPasswordPage),
  ),
  phoneBinding: page(() => import('@/settings/security/phone_binding_page').then((m) => m.PhoneBindingPage)),
  accountCancellation: page(() =>
    import('@/auth/cancellation/account_cancellation_page').then((m) => m.AccountCancellationPage),
  ),
  accountSwitch: page(() =>
    import('@/auth/account_switch/account_switch_page').then((m) => m.AccountSwitchPage),
  ),
  scanLoginConfirm: page(() =>
    import('@/auth/scan/scan_login_confirm_page').then((m) => m.ScanLoginConfirmPage),
  ),

  // Settings
  settings: page(() => import('@/settings/home/settings_home_page').then((m) => m.SettingsHomePage)),
  generalSettings: page(() =>
    import('@/settings/preferences/general_settings_page').then((m) => m.GeneralSettingsPage),
  ),
  privacySettings: page(() =>
    import('@/settings/preferences/privacy_settings_page').then((m) => m.PrivacySettingsPage),
  ),
  messageGroups: page(() =>
    import('@/settings/preferences/message_groups_page').then((m) => m.MessageGroupsPage),
  ),
  notificationSettings: page(() =>
    import('@/settings/notifications/notification_settings_page').then((m) => m.NotificationSettingsPage),
  ),
  messageSound: page(() =>
    import('@/settings/notifications/message_sound_page').then((m) => m.MessageSoundPage),
  ),
  helpAbout: page(() => import('@/settings/about/help_about_page').then((m) => m.HelpAboutPage)),
  feedback: page(() => import('@/settings/feedback/feedback_page').then((m) => m.FeedbackPage)),
  youthMode: page(() => import('@/youth_mode/youth_mode_page').then((m) => m.YouthModePage)),
  youthPassword: page(() => import('@/youth_mode/youth_password_page').then((m) => m.YouthPasswordPage)),

  // Providers
  allGames: page(() => import('@/home/games').then((m) => m.AllGamesPage)),
  providerPage: page(() =>
    import('@/provider/public/provider_page/provider_page').then((m) => m.PublicProviderPage),
  ),
  providerReviews: page(() => import('@/provider/public/reviews_page').then((m) => m.ReviewListPage)),
  providerRank: page(() =>
    import('@/provider/public/rank/provider_rank_page').then((m) => m.ProviderRankPage),
  ),
  badgeCentre: page(() => import('@/provider/badges/pages/badge_centre_page').then((m) => m.BadgeCentrePage)),
  badgeDetail: page(() => import('@/provider/badges/pages/badge_detail_page').then((m) => m.BadgeDetailPage)),
  skillsEditor: page(() =>
    import('@/provider/public/editors/skills_editor_page').then((m) => m.SkillsEditorPage),
  ),
  tagsEditor: page(() => import('@/provider/public/editors/tags_editor_page').then((m) => m.TagsEditorPage)),

  // The provider centre
  providerCentre: page(() =>
    import('@/provider/centre/centre_page/provider_centre_page').then((m) => m.ProviderCentrePage),
  ),
  providerPageEditor: page(() =>
    import('@/provider/centre/page_editor/page_editor_page').then((m) => m.ProviderPageEditorPage),
  ),
  displayGames: page(() =>
    import('@/provider/centre/choice_pages/display_games_page').then((m) => m.DisplayGamesPage),
  ),
  retainDirections: page(() =>
    import('@/provider/centre/choice_pages/retain_directions_page').then((m) => m.RetainDirectionsPage),
  ),
  onboarding: page(() =>
    import('@/provider/onboarding/onboarding_page/onboarding_page').then((m) => m.OnboardingPage),
  ),
  myContracts: page(() =>
    import('@/provider/contracts/pages/my_contracts_page').then((m) => m.MyContractsPage),
  ),
  contractDetail: page(() =>
    import('@/provider/contracts/pages/contract_detail_page').then((m) => m.ContractDetailPage),
  ),
  contractRenewal: page(() =>
    import('@/provider/contracts/pages/contract_renewal_page').then((m) => m.ContractRenewalPage),
  ),

  // Orders
  myOrders: page(() => import('@/orders/my_orders/my_orders_page').then((m) => m.MyOrdersPage)),
  serviceOrder: page(() =>
    import('@/orders/detail/service_order_page').then((m) => m.ServiceOrderDetailPage),
  ),
  orderToProvider: page(() =>
    import('@/orders/placing/to_provider/order_to_provider_page').then((m) => m.OrderToProviderPage),
  ),
  selfServiceOrder: page(() =>
    import('@/orders/placing/self_service/self_service_page').then((m) => m.SelfServiceOrderPage),
  ),
  bindExternalOrder: page(() =>
    import('@/orders/placing/external/bind_external_order_page').then((m) => m.BindExternalOrderPage),
  ),
  orderHall: page(() => import('@/orders/hall/order_hall_page').then((m) => m.OrderHallPage)),
  orderSplit: page(() => import('@/orders/split/order_split_page').then((m) => m.OrderSplitPage)),
  quotes: page(() => import('@/orders/quotes/consult/quotes_page').then((m) => m.QuotesPage)),
  consultDetail: page(() => import('@/orders/quotes/consult/consult_page').then((m) => m.ConsultDetailPage)),

  // Conversations and groups
  chat: page(() => import('@/chat/page/chat_page/chat_page').then((m) => m.ChatPage)),
  sendTarget: page(
    () => import('@/chat/page/send_target_picker/send_target_sheet').then((m) => m.SendTargetSheet),
    'sheet',
  ),
  chatHistorySearch: page(() =>
    import('@/chat/page/history_search/chat_history_search_page').then((m) => m.ChatHistorySearchPage),
  ),
  chatBackground: page(() =>
    import('@/chat/tools/backgrounds/chat_background_page').then((m) => m.ChatBackgroundPage),
  ),
  stickerStore: page(() =>
    import('@/chat/tools/stickers/store_page/sticker_store_page').then((m) => m.StickerStorePage),
  ),
  quickPhrases: page(() =>
    import('@/chat/tools/quick_phrases/quick_phrase_manage_page').then((m) => m.QuickPhraseManagePage),
  ),
  favourites: page(() =>
    import('@/chat/tools/favourites/favourites_page').then((m) => m.FavouritesCentrePage),
  ),
  contacts: page(() => import('@/profile/contacts/contacts_page').then((m) => m.ContactsPage)),
  createGroup: page(() => import('@/groups/join/create_group_page').then((m) => m.CreateGroupPage)),
  findGroup: page(() => import('@/groups/join/find_group_page').then((m) => m.FindGroupPage)),
  groupProfile: page(() => import('@/groups/profile/group_profile_page').then((m) => m.GroupProfilePage)),
  groupMembers: page(() => import('@/groups/manage/group_members_page').then((m) => m.GroupMemberListPage)),
  groupSettings: page(() => import('@/groups/manage/group_settings_page').then((m) => m.GroupSettingsPage)),
  groupApplications: page(() =>
    import('@/groups/manage/group_applications_page').then((m) => m.GroupApplicationsPage),
  ),
  groupInvite: page(() => import('@/groups/join/group_invite_page').then((m) => m.GroupInvitePage)),
  groupQr: page(() => import('@/groups/profile/group_qr_page').then((m) => m.GroupQrPage)),
  communityGroups: page(() =>
    import('@/groups/join/community_groups_page').then((m) => m.CommunityGroupListPage),
  ),
  communityGroup: page(() =>
    import('@/groups/join/community_group_page').then((m) => m.CommunityGroupDetailPage),
  ),
  platformNotices: page(() =>
    import('@/chat/message_centre/platform_notices_page').then((m) => m.PlatformNoticeListPage),
  ),
  announcements: page(() =>
    import('@/content/announcements/announcement_list_page').then((m) => m.AnnouncementListPage),
  ),
  announcement: page(() =>
    import('@/content/announcements/announcement_page').then((m) => m.AnnouncementPage),
  ),

  // Community
  moment: page(() => import('@/community/moments/detail/moment_detail_page').then((m) => m.MomentDetailPage)),
  momentComposer: page(() => import('@/community/compose/composer_page').then((m) => m.MomentComposer)),
  interactionNotices: page(() =>
    import('@/community/moments/interaction_notices').then((m) => m.InteractionNoticesPage),
  ),
  userPosts: page(() =>
    import('@/community/moments/user_posts/user_posts_page').then((m) => m.UserPostsPage),
  ),

  // People
  profileEditor: page(() => import('@/profile/editor/profile_editor_page').then((m) => m.ProfileEditorPage)),
  profileImages: page(() =>
    import('@/profile/editor/image_options/profile_images_page').then((m) => m.ProfileImagesPage),
  ),
  decor: page(() => import('@/profile/editor/decor/decor_page').then((m) => m.DecorPage)),
  followsFans: page(() => import('@/profile/follows/follows_page').then((m) => m.FollowsFansPage)),
  userCard: page(() => import('@/profile/user_page/user_page').then((m) => m.UserProfileCardPage)),
  search: page(() => import('@/profile/search/search_page').then((m) => m.GlobalSearchPage)),

  // Gold beans
  wallet: page(() => import('@/wallet/home/wallet_home_page').then((m) => m.WalletHomePage)),
  realName: page(() => import('@/wallet/kyc/real_name_page').then((m) => m.RealNameVerificationPage)),
  walletLogs: page(() => import('@/wallet/logs/wallet_logs_page').then((m) => m.WalletLogsPage)),
  incomeAccount: page(() => import('@/wallet/income/income_account_page').then((m) => m.IncomeAccountPage)),
  withdrawRecords: page(() =>
    import('@/wallet/income/withdrawal/withdraw_records_page').then((m) => m.WithdrawRecordsPage),
  ),

  // Membership
  memberCentre: page(() => import('@/member/centre/page/member_centre_page').then((m) => m.MemberCentrePage)),
  accountLevel: page(() =>
    import('@/member/growth/account_level/account_level_page').then((m) => m.AccountLevelPage),
  ),
  premiumIds: page(() =>
    import('@/member/premium_id/premium_id_store_page').then((m) => m.PremiumIdStorePage),
  ),
  premiumIdRecords: page(() =>
    import('@/member/premium_id/purchase_records_page').then((m) => m.PremiumIdRecordsPage),
  ),
  referral: page(() => import('@/member/referral/referral_centre_page').then((m) => m.ReferralCentrePage)),
  referralInvitees: page(() =>
    import('@/member/referral/referral_invitees_page').then((m) => m.ReferralInviteesPage),
  ),

  // Web pages, reports and penalties
  legalDocument: page(() => import('@/content/legal/legal_document_page').then((m) => m.LegalDocumentPage)),
  webContainer: page(() =>
    import('@/content/web/container/web_container_page').then((m) => m.WebContainerPage),
  ),
  miniPrograms: page(() =>
    import('@/content/mini_programs/discovery_page').then((m) => m.MiniProgramDiscoveryPage),
  ),
  weather: page(() =>
    import('@/content/mini_programs/weather/weather_page').then((m) => m.WeatherMiniProgramPage),
  ),
  webAuthorizations: page(() =>
    import('@/content/web/permissions/authorization_list_page').then((m) => m.ThirdPartyAuthorizationPage),
  ),
  reportForm: page(() => import('@/reports/report_form_page').then((m) => m.ReportFormPage)),
  myReports: page(() => import('@/reports/my_reports_page').then((m) => m.MyReportsPage)),
  report: page(() => import('@/reports/report_page').then((m) => m.ReportPage)),
  violationBoard: page(() =>
    import('@/reports/penalties/violation_board_page').then((m) => m.ViolationBoardPage),
  ),
  violationNotice: page(() =>
    import('@/reports/penalties/violation_notice_page').then((m) => m.ViolationNoticePage),
  ),

  // Staff
  staffOrders: page(() => import('@/staff/order_desk/workbench_page').then((m) => m.StaffOrderWorkbenchPage)),
  staffOrder: page(() =>
    import('@/staff/order_desk/order_detail/staff_order_page').then((m) => m.StaffOrderDetailPage),
  ),
  staffConsultations: page(() =>
    import('@/staff/order_desk/consultations_page').then((m) => m.StaffConsultationsPage),
  ),
  hrWorkbench: page(() =>
    import('@/staff/hr_desk/workbench/hr_workbench_page').then((m) => m.HrWorkbenchPage),
  ),
  hrApplication: page(() =>
    import('@/staff/hr_desk/applications/application_detail_page').then((m) => m.HrApplicationDetailPage),
  ),
  hrContract: page(() => import('@/staff/hr_desk/contract/hr_contract_page').then((m) => m.HrContractPage)),
  hrProviderArchive: page(() =>
    import('@/staff/hr_desk/providers/provider_archive_page').then((m) => m.HrProviderArchivePage),
  ),
});
