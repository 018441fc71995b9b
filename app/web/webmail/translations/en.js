// Supplies the English texts as one global table, looked up by section and then by the source
// text. Keys must match the caller's string exactly, brackets and leading spaces included:
// `dueText` asks for "%1 [day|days] left" in "calendar". A bracket lists the word choices, and the
// entry spells out the whole sentence for singular, dual and plural; English has no dual, so that
// form repeats the plural. A text without a choice maps to a plain string. Placeholders such as %1
// and %2 must stay in each form, since they mark where values go. The assignment replaces the
// whole table, not single sections.
dedov.lib.translation = {
	"t_currentLanguage": "en",
	"calendar": {
		"%1 [day|days]": {
			"t_singular": "%1 day",
			"t_dual": "%1 days",
			"t_plural": "%1 days"
		},
		"%1 [day|days] left": {
			"t_singular": "%1 day left",
			"t_dual": "%1 days left",
			"t_plural": "%1 days left"
		},
		"%1 [hour|hours]": {
			"t_singular": "%1 hour",
			"t_dual": "%1 hours",
			"t_plural": "%1 hours"
		},
		"%1 [minute|minutes]": {
			"t_singular": "%1 minute",
			"t_dual": "%1 minutes",
			"t_plural": "%1 minutes"
		},
		"%1 [minute|minutes] ago": {
			"t_singular": "%1 minute ago",
			"t_dual": "%1 minutes ago",
			"t_plural": "%1 minutes ago"
		},
		"%1 [week|weeks]": {
			"t_singular": "%1 week",
			"t_dual": "%1 weeks",
			"t_plural": "%1 weeks"
		},
		"In %1 [minute|minutes]": {
			"t_singular": "In %1 minute",
			"t_dual": "In %1 minutes",
			"t_plural": "In %1 minutes"
		},
		"Show %1 [more|more]": {
			"t_singular": "Show %1 more",
			"t_dual": "Show %1 more",
			"t_plural": "Show %1 more"
		},
		"[day|days]": {
			"t_singular": "day",
			"t_dual": "days",
			"t_plural": "days"
		},
		"[every|every]": {
			"t_singular": "every",
			"t_dual": "every",
			"t_plural": "every"
		},
		"[month|months]": {
			"t_singular": "month",
			"t_dual": "months",
			"t_plural": "months"
		},
		"[weekday|weekdays]": {
			"t_singular": "weekday",
			"t_dual": "weekdays",
			"t_plural": "weekdays"
		},
		"[week|weeks]": {
			"t_singular": "week",
			"t_dual": "weeks",
			"t_plural": "weeks"
		},
		"[year|years]": {
			"t_singular": "year",
			"t_dual": "years",
			"t_plural": "years"
		},
		"every %1 [day|days]": {
			"t_singular": "every %1 day",
			"t_dual": "every %1 days",
			"t_plural": "every %1 days"
		},
		"every %1 [month|months]": {
			"t_singular": "every %1 month",
			"t_dual": "every %1 months",
			"t_plural": "every %1 months"
		},
		"every %1 [weekday|weekdays]": {
			"t_singular": "every %1 weekday",
			"t_dual": "every %1 weekdays",
			"t_plural": "every %1 weekdays"
		},
		"every %1 [week|weeks]": {
			"t_singular": "every %1 week",
			"t_dual": "every %1 weeks",
			"t_plural": "every %1 weeks"
		},
		"every %1 [year|years]": {
			"t_singular": "every %1 year",
			"t_dual": "every %1 years",
			"t_plural": "every %1 years"
		}
	},
	"click2call": {
		"%1 [day|days]": {
			"t_singular": "%1 day",
			"t_dual": "%1 days",
			"t_plural": "%1 days"
		}
	},
	"common": {
		"%1 [folder|folders]": {
			"t_singular": "%1 folder",
			"t_dual": "%1 folders",
			"t_plural": "%1 folders"
		},
		"The highlighted [field is|fields are] incorrect.": {
			"t_singular": "The highlighted field is incorrect.",
			"t_dual": "The highlighted fields are incorrect.",
			"t_plural": "The highlighted fields are incorrect."
		},
		"There [is|are] another %1 error [message|messages]!": {
			"t_singular": "There is another %1 error message!",
			"t_dual": "There are another %1 error messages!",
			"t_plural": "There are another %1 error messages!"
		}
	},
	"contact": {
		"%1 [contact group|contact groups]": {
			"t_singular": "%1 contact group",
			"t_dual": "%1 contact groups",
			"t_plural": "%1 contact groups"
		},
		"%1 [contact|contacts]": {
			"t_singular": "%1 contact",
			"t_dual": "%1 contacts",
			"t_plural": "%1 contacts"
		}
	},
	"htmlEditor": {
		"Some pictures could not be pasted. Please insert them from their files.": "Some pictures could not be pasted. Please insert them from their files.",
		"The type of the [file|files] %1 is not supported. Use JPG or PNG files only.": {
			"t_singular": "The type of the file %1 is not supported. Use JPG or PNG files only.",
			"t_dual": "The type of the files %1 is not supported. Use JPG or PNG files only.",
			"t_plural": "The type of the files %1 is not supported. Use JPG or PNG files only."
		},
		"[File|Files] %1 exceeded max allowed file size of %2.": {
			"t_singular": "File %1 exceeded max allowed file size of %2.",
			"t_dual": "Files %1 exceeded max allowed file size of %2.",
			"t_plural": "Files %1 exceeded max allowed file size of %2."
		}
	},
	"mail": {
		" %1 [message|messages]": {
			"t_singular": " %1 message",
			"t_dual": " %1 messages",
			"t_plural": " %1 messages"
		},
		"%1 [Attachment|Attachments]": {
			"t_singular": "%1 Attachment",
			"t_dual": "%1 Attachments",
			"t_plural": "%1 Attachments"
		},
		"+%1 [more|more]": {
			"t_singular": "+%1 more",
			"t_dual": "+%1 more",
			"t_plural": "+%1 more"
		},
		"Remove [link|links]": {
			"t_singular": "Remove link",
			"t_dual": "Remove links",
			"t_plural": "Remove links"
		}
	},
	"movecopyall": {
		"You are about to copy <b>%1</b> [message|messages] from folder <b>%2</b>.": {
			"t_singular": "You are about to copy <b>%1</b> message from folder <b>%2</b>.",
			"t_dual": "You are about to copy <b>%1</b> messages from folder <b>%2</b>.",
			"t_plural": "You are about to copy <b>%1</b> messages from folder <b>%2</b>."
		},
		"You are about to move <b>%1</b> [message|messages] from folder <b>%2</b>.": {
			"t_singular": "You are about to move <b>%1</b> message from folder <b>%2</b>.",
			"t_dual": "You are about to move <b>%1</b> messages from folder <b>%2</b>.",
			"t_plural": "You are about to move <b>%1</b> messages from folder <b>%2</b>."
		}
	},
	"notes": {
		"%1 [note|notes]": {
			"t_singular": "%1 note",
			"t_dual": "%1 notes",
			"t_plural": "%1 notes"
		}
	},
	"search": {
		"Last %1 [day|days]": {
			"t_singular": "Last %1 day",
			"t_dual": "Last %1 days",
			"t_plural": "Last %1 days"
		},
		"Last %1 [month|months]": {
			"t_singular": "Last %1 month",
			"t_dual": "Last %1 months",
			"t_plural": "Last %1 months"
		},
		"Last %1 [week|weeks]": {
			"t_singular": "Last %1 week",
			"t_dual": "Last %1 weeks",
			"t_plural": "Last %1 weeks"
		},
		"Last %1 [year|years]": {
			"t_singular": "Last %1 year",
			"t_dual": "Last %1 years",
			"t_plural": "Last %1 years"
		}
	},
	"serverMessage": {
		"The new password must be at least %1 [character|characters] long and must contain characters of at least three groups (lowercase, uppercase, numbers, symbols) and cannot include any part of your name, surname or login name.": {
			"t_singular": "The new password must be at least %1 character long and must contain characters of at least three groups (lowercase, uppercase, numbers, symbols) and cannot include any part of your name, surname or login name.",
			"t_dual": "The new password must be at least %1 characters long and must contain characters of at least three groups (lowercase, uppercase, numbers, symbols) and cannot include any part of your name, surname or login name.",
			"t_plural": "The new password must be at least %1 characters long and must contain characters of at least three groups (lowercase, uppercase, numbers, symbols) and cannot include any part of your name, surname or login name."
		}
	},
	"settings": {
		"[second|seconds]": {
			"t_singular": "second",
			"t_dual": "seconds",
			"t_plural": "seconds"
		}
	},
	"sharing": {
		"%1 [is|are] already your [delegate|delegates], you can't change sharing rights.": {
			"t_singular": "%1 is already your delegate, you can't change sharing rights.",
			"t_dual": "%1 are already your delegates, you can't change sharing rights.",
			"t_plural": "%1 are already your delegates, you can't change sharing rights."
		}
	},
	"tasks": {
		"%1 [task|tasks]": {
			"t_singular": "%1 task",
			"t_dual": "%1 tasks",
			"t_plural": "%1 tasks"
		}
	},
	"desktop": {
		"%1 unread [message|messages]": {
			"t_singular": "%1 unread message",
			"t_dual": "%1 unread messages",
			"t_plural": "%1 unread messages"
		}
	},
	"liveGrid": {
		"%1 [item|items]": {
			"t_singular": "%1 item",
			"t_dual": "%1 items",
			"t_plural": "%1 items"
		},
		"%1 [selected|selected]": {
			"t_singular": "%1 selected",
			"t_dual": "%1 selected",
			"t_plural": "%1 selected"
		}
	},
	"offline": {
		"[second|seconds]…": {
			"t_singular": "second…",
			"t_dual": "seconds…",
			"t_plural": "seconds…"
		}
	},
	"wlibAlerts": {
		"There [is|are] another %1 error [message|messages]!": {
			"t_singular": "There is another %1 error message!",
			"t_dual": "There are another %1 error messages!",
			"t_plural": "There are another %1 error messages!"
		}
	}
};
