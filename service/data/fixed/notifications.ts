import { categoryIds, outcomeIds, typeIds } from './classification'

/** The ways in which an organisation reaches its staff, by the names that records have for them. */
export const notificationMethods = {
  Push_Notification: 1,
  push_notification_display_name: 'Push message',
  in_app_message: 1,
  in_app_message_display_name: 'In-mail',
  email: 1,
  email_display_name: 'E-mail',
  messaging: 1,
  messaging_display_name: 'Text message',
  phone_mobile: 0,
  phone_mobile_display_name: 'Call to the personal mobile',
  telephone: 0,
  telephone_display_name: 'Call at home',
  personal_phone: 0,
  personal_phone_display_name: 'Call to the personal telephone',
  notification_method_priority_ordering: 1,
}

/** How people are notified until their own settings say otherwise. */
export const usualNotifications = {
  conf_receive_all_notif: 0,
  conf_assignd_venue: 1,
  conf_push_noti: 1,
  conf_push_noti_priority: 1,
  conf_inmail: 1,
  conf_inmail_priority: 2,
  conf_primary_mail: 1,
  conf_primary_mail_priority: 3,
  conf_mob: 0,
  conf_mob_priority: 4,
  conf_secondary_mail: 0,
  conf_personal_mob: 0,
  conf_tele: 0,
  conf_personal_ph: 0,
  conf_severity: ['2', '3'],
  conf_date_time: '1',
  conf_add_radius: '5',
  staff_cat: [{ cat_id: categoryIds.security }, { cat_id: categoryIds.safety }],
  staff_outcome: [{ outcome_id: outcomeIds.policeInformed }],
  staff_type: [{ type_id: typeIds.theft }, { type_id: typeIds.antiSocialBehaviour }],
}
