/** What somebody reads before the rest of the texts is there. */
export default {
  app_common: {
    2157: 'Pas de connexion.',
    3637: 'Nombre minimal de caractères : 10',
    3638: 'Nombre maximal de caractères : 128',
    3639: 'Nombre minimal de majuscules : 1',
    3640: 'Nombre minimal de chiffres : 1',
    3641: 'Nombre maximal de caractères répétés : 2',
    3642: 'Nombre minimal de caractères spéciaux : 1',
    3643: 'Les mots de passe ne sont pas identiques',
    3727: 'Nombre minimal de minuscules : 1',
    3728: 'Le mot de passe doit respecter trois de ces règles :',
    3729: 'Saisissez votre mot de passe actuel',
    3730: 'Le nouveau mot de passe ne respecte pas les règles',
    3731: 'Votre mot de passe a été modifié.',
  },
}
